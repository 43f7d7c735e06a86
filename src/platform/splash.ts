/**
 * Takes away the picture that covers the app until it has something to show: the page's element "splash". The one that a
 * phone shows meanwhile leaves by itself when the page is drawn.
 */
export const hideSplash = (): void => document.getElementById('splash')?.remove()
