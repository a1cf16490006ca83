import { shownValue } from '../../foundation/resources/readState.ts';
import { useClient } from '../client/useClient.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  windowPart({
    useShown: () => useStoreSelector(useClient().mcp.privacyPrompt, (prompt) => prompt !== null) && {},
    load: async () => (await import('./sign-in/ConnectorPrivacyPrompt.tsx')).ConnectorPrivacyPrompt,
  }),
  windowPart({
    useShown() {
      const { outcomeSnapshots, sheetHostSnapshots } = useClient().mcp.connectorSuite;
      const hasOutcome = useStore(outcomeSnapshots) !== null;
      // An open marketplace shows the outcome itself.
      const isElsewhere = useStore(sheetHostSnapshots);
      return hasOutcome && !isElsewhere && {};
    },
    load: async () => (await import('./suites/SuiteOutcomeToast.tsx')).SuiteOutcomeToast,
  }),
  windowPart({
    useShown() {
      const { connectorSignIns, mcp } = useClient();
      const news = useStore(connectorSignIns.ends.news);
      const connectedId = news?.kind === 'connected' ? news.serverId : undefined;
      const server = useStoreSelector(mcp.knownServers, (state) =>
        shownValue(state)?.servers.find(({ id }) => id === connectedId),
      );
      return server !== undefined && { server };
    },
    load: async () => (await import('./ChangesWithoutApprovalNews.tsx')).ChangesWithoutApprovalNews,
  }),
];
