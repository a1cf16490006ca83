import translations from 'translations:pages';
import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

const { documentElement } = document;

export function wearTheme({ resolved }: BootSnapshot['theme']): void {
  documentElement.dataset.theme = resolved;
}

/** A language without translations is read in English, from left to right. */
export const directionOf = (locale: string): 'ltr' | 'rtl' =>
  localeDirectionOf(locale in translations ? locale : 'en');

export function nameLanguage({ resolved }: BootSnapshot['language']): void {
  documentElement.lang = resolved;
  documentElement.dir = directionOf(resolved);
}
