/**
 * Shows a page of somebody else inside the app's own. `hear` gets what it tells the app, also once it has led on to another
 * of the given addresses; messages from anywhere else don't count. The result ends that.
 */
export function showFramedPage(
  frame: HTMLIFrameElement,
  address: string,
  leadsTo: string[],
  hear: (message: unknown) => void,
): () => void {
  const origins = [address, ...leadsTo].map((url) => new URL(url, location.href).origin)
  const onMessage = ({ source, origin, data }: MessageEvent) => {
    if (source === frame.contentWindow && origins.includes(origin)) hear(data)
  }
  window.addEventListener('message', onMessage)
  frame.src = address
  return () => window.removeEventListener('message', onMessage)
}
