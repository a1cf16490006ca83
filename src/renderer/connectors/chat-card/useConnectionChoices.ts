import { useEffect, useMemo } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { connectionChoicesOf } from '../connectionChoices.ts';
import { text } from './messages.ts';

interface NamedServer {
  servers: readonly McpServerSummary[];
  named: McpServerSummary | undefined;
  namesOneRow: boolean;
}

/** The ways to a private network, by the names that the user's teams have. Undefined for any other server. */
export function useConnectionChoices({ servers, named, namesOneRow }: NamedServer) {
  const say = useTranslate();
  const { teamTailnets } = useClient();
  const teams = useStoreSelector(teamTailnets.snapshots, (state) => shownValue(state)?.teams);
  const choices = useMemo(
    () =>
      connectionChoicesOf({
        servers,
        named,
        namesOneRow,
        tailnets: teams ?? [],
        personalLabel: say(text.defaultAccount),
      }),
    [servers, named, namesOneRow, teams, say],
  );
  const hasTeams = choices !== undefined;
  useEffect(() => {
    if (hasTeams) void teamTailnets.load();
  }, [hasTeams, teamTailnets]);
  return choices;
}
