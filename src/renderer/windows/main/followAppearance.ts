import type { Client } from '../../client/client.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';
import { nameLanguage } from '../../platform/messages/documentLanguage.ts';
import { wearTheme } from '../../platform/theme/wearTheme.ts';
import { wearTypeface } from '../../platform/theme/wearTypeface.ts';
import { onceHostAnswers } from './onceHostAnswers.ts';

/** Nobody tells the page what is changed while it loads, so it asks once. */
export function followAppearance(client: Pick<Client, 'auth' | 'experiments' | 'theme' | 'language'>): void {
  const { experiments, theme, language } = client;
  theme.snapshots.subscribe(() => wearTheme(theme.snapshots.get()));
  experiments.snapshots.subscribe(() => wearTypeface(experiments.snapshots.get()?.featureGates));
  language.snapshots.subscribe(() => {
    const state = language.snapshots.get();
    nameLanguage(state);
    void showLanguage(state.resolved);
  });
  onceHostAnswers(client, () => {
    void theme.connect();
    void language.connect();
  });
}
