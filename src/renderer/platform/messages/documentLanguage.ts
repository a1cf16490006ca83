import spoken from 'languages:pages';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';
import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import { setHomeRegion } from './homeLocale.ts';

/** Pages stay English until they have all texts of a language. */
const spokenFor = (locale: string): string => (spoken.includes(locale) ? locale : 'en');

/** How the page reads in a language that the user has chosen. */
export const pageDirectionOf = (locale: string): 'ltr' | 'rtl' => localeDirectionOf(spokenFor(locale));

export function setDocumentLanguage({ resolved, systemRegion }: BootSnapshot['language']): void {
  setHomeRegion(systemRegion);
  const { documentElement } = document;
  documentElement.lang = spokenFor(resolved);
  documentElement.dir = pageDirectionOf(resolved);
}
