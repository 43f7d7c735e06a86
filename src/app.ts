import type { TemplateDelegate } from 'handlebars/runtime'
// In this order: the routes of `navigation` come before every other answer to a tap.
import './navigation'
import './lifecycle'
import './session'
import './masterdata'
import './expenses'
import { start } from './lifecycle/start'
import { addTemplates } from './ui/templates'

const templates = import.meta.glob<TemplateDelegate>('./vistas/**/*.hbs', { eager: true, import: 'default' })
addTemplates(
  Object.fromEntries(Object.entries(templates).map(([path, template]) => [path.match(/([^/]+)\.hbs$/)![1], template])),
)

void start()
