import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

const { documentElement } = document;

export function wearTheme({ resolved }: BootSnapshot['theme']): void {
  documentElement.dataset.theme = resolved;
}

export function nameLanguage({ resolved }: BootSnapshot['language']): void {
  documentElement.lang = resolved;
  documentElement.dir = localeDirectionOf(resolved);
}
