/** Whether a browser outside the app may be asked to open the address. */
export const isHttpExternalUrl = (url: string): boolean =>
  ['http:', 'https:'].includes(URL.parse(url)?.protocol ?? '');

/** Takes the host name as a parsed URL gives it, so other spellings of an address are settled already. */
export const isLoopbackHostname = (hostname: string): boolean =>
  /^(?:localhost|.+\.localhost|127(?:\.\d{1,3}){3}|\[::1\]|::1)$/i.test(hostname);
