import { feedbackModal } from '../navigation/modals'
import { destroyLottieAnimations, handleLottieAnimation } from '../ui/vector_animations'

/** Celebrates over the whole screen; resolves when the page can be seen again. */
export async function showSuccess(animation: string, title: string, subtitle: string, time: number): Promise<void> {
  const gone = feedbackModal('show&hide', 'animation_success_modal', 'fullscreen', { title, subtitle }, time)
  void handleLottieAnimation('animation-container', animation)
  await gone
  void destroyLottieAnimations()
}
