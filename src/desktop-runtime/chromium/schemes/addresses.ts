import { contentIn, isContentScheme } from '../../../foundation/frames/contentFrames.ts';

/**
 * The app's pages live under names that never resolve, so that a request which escapes the runtime reaches nobody.
 * Script requests can't use schemes of the app's own, so each scheme has such a host beside its name. Content that
 * isn't ours has a host for each frame.
 */
const RESERVED = '.tamb.invalid';
export const APP_ORIGIN = `https://app${RESERVED}`;
/** The same in each run, unlike the loopback server's. Only our proxy knows the name. */
export const KEPT_FILES_ORIGIN = `http://files${RESERVED}`;
/** Nothing under it ever reaches the network. */
export const RESERVED_PATTERN = 'https://*.invalid/*';

/** `url` is the address in the scheme's own form. */
export type Address =
  | { kind: 'app'; path: string }
  | { kind: 'scheme' | 'content'; name: string; url: string }
  | { kind: 'elsewhere' };

export function readAddress(url: string, schemes: ReadonlySet<string>): Address {
  const content = contentIn(url);
  if (content && schemes.has(content.scheme))
    return { kind: 'content', name: content.scheme, url: content.address };
  const isShared = (name: string) => schemes.has(name) && !isContentScheme(name);
  const [, head = '', rest = ''] = /^([^:]*):(?:\/\/)?(.*)$/s.exec(url) ?? [];
  if (isShared(head)) return { kind: 'scheme', name: head, url };
  const [, host = '', path = ''] = /^([^/?#]*)\/?(.*)$/s.exec(rest) ?? [];
  if (head !== 'https' || !host.endsWith(RESERVED)) return { kind: 'elsewhere' };
  const name = host.slice(0, -RESERVED.length);
  if (name === 'app') return { kind: 'app', path: `/${path}` };
  return isShared(name) ? { kind: 'scheme', name, url: `${name}://${path}` } : { kind: 'elsewhere' };
}

export function loadableAddress(url: string): string {
  const [, name, rest] = /^([a-z][a-z0-9+.-]*):\/\/(.*)$/s.exec(url) ?? [];
  if (!name || rest === undefined) throw new TypeError(`${url} isn't an address of an app scheme`);
  return `https://${name}${RESERVED}/${rest}`;
}

/** The browser names a window after its first address, so that is short and the same in each run. */
export const windowAddress = (number: number): string => `${APP_ORIGIN}/w/${number}`;
export const windowInstance = (number: number): string => `app${RESERVED}__w_${number}`;
export const isWindowPath = (path: string): boolean => /^\/w\/\d+$/.test(path);

/** A file among the built pages: the icon of windows that were given none of their own. */
export const ICON_PATH = '/icon.svg';
export const ICON_PIXELS_PATH = '/icon.pixels';

/** An empty document, for windows whose content the runtime draws itself. */
export const BLANK_PAGE = `${APP_ORIGIN}/w/blank`;
