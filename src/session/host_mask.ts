/** The clear text of a client id or secret that the host lookup has masked. */
export function unmask(masked: string, mask: string): string {
  return atob(masked.replace(btoa(mask), '')).slice(0, -2)
}
