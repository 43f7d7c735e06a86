/** The path of an address: without the host, and without the query, which can hold personal data. */
export const pathOf = (url: string): string => url.replace(/^\w+:\/\/[^/?#]*/, '').replace(/[?#].*/s, '')
