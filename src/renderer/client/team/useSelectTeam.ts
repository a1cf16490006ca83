import { useState } from 'react';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { captureError } from '../../platform/errorReports.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import { useShowToast } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import { teamSwitchFailureWords } from './teamSwitchFailure.ts';

/** Asks the host for another team. The team store hears of the change from there. */
export function useSelectTeam(): { select(teamId: number): void; isPending: boolean } {
  const { desktop } = useClient();
  const showToast = useShowToast();
  const [isPending, setIsPending] = useState(false);
  const select = async (teamId: number) => {
    setIsPending(true);
    try {
      await desktop.selectMivrenTeam({ teamId });
    } catch (error) {
      if (!(error instanceof ClientError)) captureError(error, { area: 'team' });
      showToast({ kind: 'error', text: translate(teamSwitchFailureWords(error).title) });
    } finally {
      setIsPending(false);
    }
  };
  return { select: (teamId) => void select(teamId), isPending };
}
