import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { suiteAppsOf } from './suiteApps.ts';
import { suiteOutcomeRows } from './suiteOutcome.ts';

/** Tells in one line what came of a sign-in to several apps, where no marketplace is open to list them. */
export function SuiteOutcomeToast() {
  const { say, locale } = useTexts();
  const { mcp } = useClient();
  const showToast = useShowToast();
  const published = useStore(mcp.connectorSuite.outcomeSnapshots);
  useEffect(() => {
    if (!published) return;
    const connected = suiteOutcomeRows(published.outcome, shownValue(mcp.knownServers.get()))
      .filter(({ label }) => ['connected', 'connected_partly', 'already_connected'].includes(label))
      .map(({ pluginId }) => pluginId);
    const apps = suiteAppsOf(connected, shownValue(mcp.catalogSnapshots.get())?.plugins ?? []);
    const names = new Intl.ListFormat(locale).format(apps.map(({ name }) => name));
    if (names) showToast({ kind: 'success', text: say(text.connectedNamed, { names }) });
    mcp.dismissConnectorSuiteOutcome();
  }, [published, mcp, showToast, say, locale]);
  return null;
}
