import { expect, test, vi } from 'vitest'
import { openAppAs } from '../../test/whole_app'
import { features } from '../core/features'
import type { Report } from '../core/records/report'
import { controller } from '../core/registry'
import { syncController } from '../lifecycle/synchronization'
import { app_history } from '../navigation/history'
import { handleOpenURL } from '../navigation/links'
import { isFeedbackShowing } from '../navigation/modals'

test("a link to a colleague's report opens it for who reviews it, and for nobody else", async () => {
  const follow = async (person: string) => {
    await openAppAs(person)
    const { reports }: { reports: Report[] } = await (await fetch('/sandbox/state')).json()
    const { _id, company_id, department_id } = reports.find(({ status_id }) => status_id === 1)!
    handleOpenURL(`zelvantoapp://company/${company_id}/department/${department_id}/report/${_id}`)
  }
  await follow('lucia@brisaluz.example')
  await expect.poll(isFeedbackShowing).toBe(true)
  expect(app_history.findCurrentTemplateName()).not.toBe('myTeamReportDetail')
  await follow('marcos@brisaluz.example')
  await expect.poll(() => app_history.findCurrentTemplateName()).toBe('myTeamReportDetail')
})

test('who learns from a synchronization that they review nothing any more finds themselves at home', async () => {
  await openAppAs('marcos@brisaluz.example')
  await controller.myTeam()
  await syncController.synchronize()
  expect(app_history.findCurrentTemplateName()).toBe('myTeam')
  vi.spyOn(features, 'hasFeatureInAnyCompany').mockReturnValue(false)
  await syncController.synchronize()
  expect(app_history.findCurrentTemplateName()).toBe('home')
})
