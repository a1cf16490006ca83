import { APP_NAME } from '../../../contracts/boot/app.ts';
import type { TeamFallback } from '../../../contracts/host/teams.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import type { ClientSession } from '../clientModule.ts';
import type { AlertRequest, AlertStore } from '../notices/alert.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { text } from './messages.ts';

/** Tells the user, one notice at a time, that the host had to move them out of their team. */
export interface TeamFallbackNotice {
  noteFallback(notice: TeamFallback | null): void;
  raise(): void;
  reset(): void;
}

function alertOf({ fromTeamName, toTeam }: TeamFallback): AlertRequest {
  const [unnamed, named] = toTeam
    ? [text.movedTeam, text.movedNamedTeam]
    : [text.leftTeam, text.leftNamedTeam];
  const values = { product: APP_NAME, fromTeamName: fromTeamName ?? '', toTeamName: toTeam?.name ?? '' };
  const description = translate(fromTeamName ? named : unnamed, values);
  return { kind: 'notice', title: translate(text.teamChanged), description };
}

export function createTeamFallbackNotice({
  alert,
  desktop,
  session,
}: {
  alert: Pick<AlertStore, 'alertWhenFree'>;
  desktop: Pick<DesktopClient, 'ackMivrenTeamFallback'>;
  session: Pick<ClientSession, 'accountScope'>;
}): TeamFallbackNotice {
  let current: TeamFallback | null = null;
  let unacknowledged: TeamFallback | null = null;
  let isOnScreen = false;

  const acknowledge = async (notice: TeamFallback) => {
    try {
      await desktop.ackMivrenTeamFallback({ notice });
      return 'acknowledged';
    } catch (error) {
      if (!(error instanceof ClientError)) throw error;
      captureError(error, { area: 'team-fallback', level: 'warning' });
      return 'failed';
    }
  };

  const show = async () => {
    const notice = current;
    if (isOnScreen || !notice) return;
    const scope = session.accountScope();
    isOnScreen = true;
    let outcome;
    try {
      const isAccepted = await alert.alertWhenFree(alertOf(notice));
      outcome = isAccepted && !scope.aborted ? await acknowledge(notice) : 'declined';
    } finally {
      if (!scope.aborted) isOnScreen = false;
    }
    if (scope.aborted) return;

    // The host repeats a notice with each read, as a new object.
    if (!structuralEquals(current, notice)) raise();
    else if (outcome === 'acknowledged') current = unacknowledged = null;
    else if (outcome === 'failed' && !unacknowledged) {
      unacknowledged = notice;
      raise();
    }
  };
  const raise = () => reportOutcome('team-fallback', show());

  return {
    noteFallback(notice) {
      current = notice;
      unacknowledged = null;
      raise();
    },
    raise,
    reset() {
      current = unacknowledged = null;
      isOnScreen = false;
    },
  };
}
