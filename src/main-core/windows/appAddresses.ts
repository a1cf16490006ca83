/** The app's own pages live under a reserved name, which reaches nobody when a request escapes the runtime. */
export const APP_ORIGIN = 'https://app.tamb.invalid';

/** Each of the app's schemes has such a host too, for frames. */
const RESERVED_HOST = /^(tamb-[a-z-]+)\.tamb\.invalid$/;

export type AppDocument = 'main' | 'gallery';

export const appDocumentUrl = (name: AppDocument): string => `${APP_ORIGIN}/${name}/index.html`;

export const isAppAddress = (url: string): boolean => URL.parse(url)?.origin === APP_ORIGIN;

/** The app's scheme whose content this address shows, in either form; null for anything else. */
export function contentSchemeOf(url: string): string | null {
  const parsed = URL.parse(url);
  if (!parsed) return null;
  if (parsed.protocol.startsWith('tamb-')) return parsed.protocol.slice(0, -1);
  return parsed.protocol === 'https:' ? (RESERVED_HOST.exec(parsed.host)?.[1] ?? null) : null;
}

/** Whether both lead to the same document, wherever in it. */
export function isSameDocument(url: string, other: string): boolean {
  const [one, two] = [URL.parse(url), URL.parse(other)];
  if (!one || !two) return false;
  one.hash = '';
  two.hash = '';
  return one.href === two.href;
}
