/**
 * The path of an address: without the host, and without what may be personal or secret in it, which is the query and a
 * company's token at the platform of its cards.
 */
export const pathOf = (url: string): string =>
  url
    .replace(/^\w+:\/\/[^/?#]*/, '')
    .replace(/[?#].*/s, '')
    .replace(/(\/zel-card\/business\/)[^/]+/, '$1...')
