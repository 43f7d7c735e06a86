import './banners.css'
import { apiPath, globalConfig } from '../core/config/global'
import { companyHeader, getCurrentUser } from '../core/current_user'
import { DeviceProvider } from '../core/device_provider'
import { log } from '../core/logging'
import type { Banner } from '../core/records/banner'
import { controller } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { sessionAtWork } from '../core/session_at_work'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'
import { compareVersions } from '../core/versions'
import { userIsFree } from '../navigation/free_user'
import { feedbackModal, isFeedbackShowing, setFeedbackBlocking } from '../navigation/modals'
import type { Tap } from '../navigation/routes'
import { isOwnLink } from '../platform/url_scheme'
import { isTicked, tick } from '../ui/check_mark'
import { part } from '../ui/page'

const UPDATE = 2
const key = 'banners'

const stored = () => getJSONFromLocalStorage<Banner[]>(key, [])

/** Takes the service's list; what the user has closed stays closed. Never rejects. */
export async function getBanners(): Promise<void> {
  try {
    const question = {
      system: globalConfig.web ? 'web' : new DeviceProvider().platform,
      user: getCurrentUser()?.id ?? -1,
      seenBanners: stored().flatMap(({ seen, uuid }) => (seen ? uuid : [])),
    }
    const answer = await apiProvider.sendRequest<Answer<Banner[]>>(
      'POST',
      apiPath('banners'),
      companyHeader(),
      question,
    )
    const closed = stored().flatMap((banner) => (banner.closed ? banner.uuid : []))
    const banners = (dataOf(answer) ?? []).map((one) => (closed.includes(one.uuid) ? { ...one, closed: true } : one))
    saveJSONInLocalStorage(banners, key)
  } catch (error) {
    log(error, 'bannerController')
  }
}

const isOutdated = ({ blocking, extra_data }: Banner) =>
  Boolean(blocking && extra_data?.lastAppVersion) &&
  compareVersions(globalConfig.app_version, extra_data!.lastAppVersion!) >= 0

const isBannerShowing = () => isFeedbackShowing() && part('.mensaje').querySelector('.js-banner') !== null

let waiting: Promise<void> | undefined

/** Shows the first banner that the user has not closed, when they have read what another dialog says. */
export async function showBanner(): Promise<void> {
  waiting ??= showWhenFree().finally(() => {
    waiting = undefined
  })
  await waiting
}

async function showWhenFree(): Promise<void> {
  if (isBannerShowing()) return
  const session = sessionAtWork()
  await userIsFree()
  if (!session.aborted) showNext()
}

function showNext(): void {
  const all = stored()
  const banners = all.filter((banner) => !isOutdated(banner))
  if (banners.length < all.length) saveJSONInLocalStorage(banners, key)
  const index = banners.findIndex(({ closed }) => !closed)
  const banner = banners[index]
  if (!banner) return
  const lastToSee = banners.findIndex(({ blocking }) => blocking)
  if (banner.blocking) setFeedbackBlocking(true)
  void feedbackModal('show', 'banner', 'center', {
    ...banner,
    current: index + 1,
    count: lastToSee < 0 ? banners.length : lastToSee + 1,
    isUpdate: banner.type === UPDATE,
  })
}

const uuidOf = ({ element }: Tap) => element.closest<HTMLElement>('.js-banner')?.dataset.uuid

export async function closeBanner(tapped: Tap): Promise<void> {
  const uuid = uuidOf(tapped)
  const box = tapped.element.closest('.js-banner')?.querySelector('.js-banner-seen')
  const seen = box ? isTicked(box) : false
  saveJSONInLocalStorage(
    stored().map((one) => (one.uuid === uuid ? { ...one, closed: true, seen: seen || one.seen } : one)),
    key,
  )
  setFeedbackBlocking(false)
  await feedbackModal('hide')
  void showBanner()
}

/** The banner stays: only its own button closes it. */
export function bannerOpenLink(tapped: Tap): void {
  const link = stored().find(({ uuid }) => uuid === uuidOf(tapped))?.link
  // What it opens in the app lies under it.
  if (link && isOwnLink(link)) setFeedbackBlocking(false)
  if (link) controller.openLinkInAppBrowser(link)
}

export const toggleSeen = (box: HTMLElement): void => tick(box, !isTicked(box))
