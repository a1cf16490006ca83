import { localeDirectionOf } from '../../../foundation/model/locales.ts';
import type { BootSnapshot } from '../../../main-app/contract/bootSnapshot.ts';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';

const { documentElement } = document;

const showTheme = ({ resolved }: BootSnapshot['theme']) => {
  documentElement.dataset.theme = resolved;
};
const speak = ({ resolved }: BootSnapshot['language']) => {
  documentElement.lang = resolved;
  documentElement.dir = localeDirectionOf(resolved);
  void showLanguage(resolved);
};

/** The first paint is already in the user's theme and language. */
export function dressDocument({ theme, language }: Pick<BootSnapshot, 'theme' | 'language'>): void {
  showTheme(theme);
  speak(language);
}

export function followAppearance({ subscribe }: Pick<DesktopClient, 'subscribe'>): void {
  subscribe({ 'theme-changed': showTheme, 'language-changed': speak });
}
