import type { Client } from '../../client/client.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';
import { setDocumentLanguage } from '../../platform/messages/documentLanguage.ts';
import { applyTheme } from '../../platform/theme/applyTheme.ts';
import { applyTypeface } from '../../platform/theme/applyTypeface.ts';
import { onceHostAnswers } from './onceHostAnswers.ts';

/** Nobody tells the page what is changed while it loads, so it asks once. */
export function followAppearance(client: Pick<Client, 'auth' | 'experiments' | 'theme' | 'language'>): void {
  const { experiments, theme, language } = client;
  theme.snapshots.subscribe(() => applyTheme(theme.snapshots.get()));
  experiments.snapshots.subscribe(() => applyTypeface(experiments.snapshots.get()?.featureGates));
  language.snapshots.subscribe(() => {
    const state = language.snapshots.get();
    setDocumentLanguage(state);
    void showLanguage(state.resolved);
  });
  onceHostAnswers(client, () => {
    void theme.connect();
    void language.connect();
  });
}
