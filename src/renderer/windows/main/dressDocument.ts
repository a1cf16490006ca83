import { localeDirectionOf } from '../../../foundation/model/locales.ts';
import type { BootSnapshot } from '../../../main-app/contract/bootSnapshot.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';

/** The first paint is already in the user's theme and language. */
export function dressDocument({ theme, language }: Pick<BootSnapshot, 'theme' | 'language'>): void {
  const { documentElement } = document;
  documentElement.dataset.theme = theme.resolved;
  documentElement.lang = language.resolved;
  documentElement.dir = localeDirectionOf(language.resolved);
  void showLanguage(language.resolved);
}
