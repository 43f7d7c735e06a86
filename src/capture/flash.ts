import { logError } from '../core/logging'
import { cameraPreview } from '../platform/camera_preview'

const known = ['auto', 'on', 'off']

function showMode(button: HTMLElement, mode: string): void {
  button.dataset.flashMode = mode
  button.querySelector('.js-text')!.textContent = mode
  button.classList.toggle('camera-flash-on', mode !== 'off')
}

/** Offers the modes of this camera; without any there is no button. */
export async function startFlash(button: HTMLElement): Promise<void> {
  const [supported, current] = await Promise.all([cameraPreview.getSupportedFlashModes(), cameraPreview.getFlashMode()])
  const modes = supported.filter((mode) => known.includes(mode))
  if (modes.length === 0) return
  button.dataset.flashModes = JSON.stringify(modes)
  if (!modes.includes(current)) await cameraPreview.setFlashMode('off')
  showMode(button, modes.includes(current) ? current : 'off')
  button.classList.remove('visibility-h')
}

export async function flashBtnEventHandler(button: HTMLElement): Promise<void> {
  const modes: string[] = JSON.parse(button.dataset.flashModes ?? '[]')
  const next = modes[(modes.indexOf(button.dataset.flashMode ?? 'off') + 1) % modes.length] ?? 'off'
  try {
    await cameraPreview.setFlashMode(next)
    showMode(button, next)
  } catch (error) {
    logError(error, 'FLASH_ERROR')
  }
}
