export { fillPanel, letRowsSwipe as afterRender, readReports as load } from './list_of_reports'
