import { late } from '../core/late'
import { controller } from '../core/registry'
import { addRoutes } from '../navigation/routes'
import { addScreens, type Opens } from '../navigation/screens'

const saving = late(() => import('./save_profile'))

declare module '../core/registry' {
  interface Controller {
    profile: Opens<typeof import('./profile_screen')>
  }
}

addScreens({ profile: { saves: 'saveProfile', footer: 'logout', code: () => import('./profile_screen') } })
addRoutes({
  profile: ({ animation }) => controller.profile(animation),
  saveProfile: () => saving.saveProfile(),
})
