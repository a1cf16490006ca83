import spoken from 'languages:pages';
import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

const { documentElement } = document;

export function wearTheme({ resolved }: BootSnapshot['theme']): void {
  documentElement.dataset.theme = resolved;
}

/** Where pages stay English, they are read from left to right. */
export const directionOf = (locale: string): 'ltr' | 'rtl' =>
  localeDirectionOf(spoken.includes(locale) ? locale : 'en');

export function nameLanguage({ resolved }: BootSnapshot['language']): void {
  documentElement.lang = resolved;
  documentElement.dir = directionOf(resolved);
}
