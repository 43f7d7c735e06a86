/** Takes away the picture that covers the app until it has something to show: the page's element "splash". */
export const hideSplash = (): void => document.getElementById('splash')?.remove()
