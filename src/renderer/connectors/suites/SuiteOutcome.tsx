import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import '../../platform/ui-kit/floating/floatingSurface.css';
import { useConnectorSuiteSignIn } from '../useConnectors.ts';
import { text } from './messages.ts';
import { SuiteAppRow } from './SuiteAppRow.tsx';
import { suiteAppsOf } from './suiteApps.ts';
import { type SuiteOutcomeLabel, suiteOutcomeRows } from './suiteOutcome.ts';

const tones: Partial<Record<SuiteOutcomeLabel, 'connected' | 'warn' | 'danger'>> = {
  connected: 'connected',
  already_connected: 'connected',
  connected_partly: 'warn',
  not_granted: 'warn',
  connect_on_its_own: 'warn',
  failed: 'danger',
};

/** How the last sign-in to several apps came out, until the user has seen it. */
export function ConnectorSuiteOutcome() {
  const say = useTranslate();
  const { mcp } = useClient();
  const { dismissOutcome, hostToastInSheet } = useConnectorSuiteSignIn();
  // Keeps a toast from saying the same elsewhere.
  useEffect(() => {
    const release = hostToastInSheet();
    return () => {
      // It has been seen.
      if (mcp.connectorSuite.outcomeSnapshots.get()) dismissOutcome();
      release();
    };
  }, [mcp, hostToastInSheet, dismissOutcome]);
  const published = useStore(mcp.connectorSuite.outcomeSnapshots);
  const listing = useStoreSelector(mcp.knownServers, shownValue);
  const catalog = useStoreSelector(mcp.catalogSnapshots, shownValue);
  const labels = new Map(
    published
      ? suiteOutcomeRows(published.outcome, listing).map(({ pluginId, label }) => [pluginId, label])
      : [],
  );
  const apps = suiteAppsOf([...labels.keys()], catalog?.plugins ?? []);
  if (!published || apps.length === 0) return null;
  return (
    <section key={published.id} className="tamb-suite-outcome ui-floating" aria-label={say(text.outcome)}>
      <ul role="status">
        {apps.map((app) => {
          const label = labels.get(app.pluginId) ?? 'checking';
          return (
            <li key={app.pluginId}>
              <SuiteAppRow
                app={{ ...app, description: '' }}
                trailing={
                  <span className="tamb-plugins__status" data-tone={tones[label]}>
                    {say(text[label])}
                  </span>
                }
              />
            </li>
          );
        })}
      </ul>
      <IconButton
        icon="close"
        variant="ghost"
        size="sm"
        aria-label={say(text.dismiss)}
        onClick={dismissOutcome}
      />
    </section>
  );
}
