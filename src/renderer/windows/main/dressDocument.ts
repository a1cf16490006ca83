import spoken from 'languages:pages';
import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

const { documentElement } = document;

export function wearTheme({ resolved }: BootSnapshot['theme']): void {
  documentElement.dataset.theme = resolved;
}

/** Pages stay English until they have all texts of a language. */
const spokenFor = (locale: string): string => (spoken.includes(locale) ? locale : 'en');

export const directionOf = (locale: string): 'ltr' | 'rtl' => localeDirectionOf(spokenFor(locale));

export function nameLanguage({ resolved }: BootSnapshot['language']): void {
  documentElement.lang = spokenFor(resolved);
  documentElement.dir = directionOf(resolved);
}
