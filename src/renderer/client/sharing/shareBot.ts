import type { AcceptedRows, RosterStore } from '../roster/rosterStore.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { ShareRefusalError } from './shareErrors.ts';

/** Resolves to the id that now stands for the shared Bot: its own, or that of the team's copy. */
export type ShareBot = (botId: string, how: { isInPlace: boolean; teamId: number | null }) => Promise<string>;

interface CopyAttempt {
  /** The backend makes one copy for each of these, however often it is sent. */
  scope: string;
  copyId: string | null;
}

export function createShareBot({
  desktop,
  roster,
}: {
  desktop: Pick<DesktopClient, 'cloneOrvoBotAgentToTeam'>;
  roster: Pick<RosterStore, 'shareAgentInPlace' | 'noteServerRosterChanged'>;
}) {
  /** By Bot and team. They outlive the surface that shares, so that trying again makes no second copy. */
  const attempts = new Map<string, CopyAttempt>();

  async function shareInPlace(botId: string, teamId: number | null) {
    if (teamId === null) throw new ShareRefusalError({ mode: 'in-place', kind: 'no_team' });
    const { kind } = await roster.shareAgentInPlace(botId, teamId).result;
    if (kind !== 'shared') throw new ShareRefusalError({ mode: 'in-place', kind });
    return botId;
  }

  async function shareCopy(botId: string, teamId: number | null) {
    const key = `${botId} ${teamId}`;
    const attempt = attempts.get(key) ?? { scope: `share:${crypto.randomUUID()}`, copyId: null };
    attempts.set(key, attempt);
    const result = await desktop.cloneOrvoBotAgentToTeam({
      agentId: botId,
      offerEntryId: attempt.scope,
      ...(teamId !== null && { teamId }),
    });
    if (result.kind !== 'cloned') throw new ShareRefusalError({ mode: 'copy', kind: result.kind });
    attempt.copyId = result.agentId;
    roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false });
    return result.agentId;
  }

  const shareBot: ShareBot = (botId, { isInPlace, teamId }) =>
    (isInPlace ? shareInPlace : shareCopy)(botId, teamId);
  return {
    shareBot,
    /** A copy that isn't listed yet may still come; one that was listed and isn't any more is deleted. */
    noteRows({ previous, next }: Pick<AcceptedRows, 'previous' | 'next'>) {
      for (const [key, { copyId }] of attempts) {
        const isIn = (rows: AcceptedRows['next']) => rows.some(({ id }) => id === copyId);
        if (isIn(previous) && !isIn(next)) attempts.delete(key);
      }
    },
    reset: () => attempts.clear(),
  };
}
