/** The app's own pages live under a reserved name, which reaches nobody when a request escapes the runtime. */
const APP_ORIGIN = 'https://app.tamb.invalid';

export type AppDocument = 'main' | 'gallery' | 'panel' | 'capture';

export const appDocumentUrl = (name: AppDocument): string => `${APP_ORIGIN}/${name}/index.html`;

/** An empty document, for windows whose content a bridge draws. The runtime serves it. */
export const BLANK_PAGE_URL = `${APP_ORIGIN}/w/blank`;

export const isAppAddress = (url: string): boolean => URL.parse(url)?.origin === APP_ORIGIN;

/** Whether both lead to the same document, wherever in it. */
export function isSameDocument(url: string, other: string): boolean {
  const [one, two] = [URL.parse(url), URL.parse(other)];
  if (!one || !two) return false;
  one.hash = '';
  two.hash = '';
  return one.href === two.href;
}
