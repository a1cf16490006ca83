import type { RosterStore } from '../roster/rosterStore.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { ShareRefusalError } from './shareErrors.ts';

/** Resolves to the id that now stands for the shared Bot: its own, or that of the team's copy. */
export type ShareBot = (botId: string, how: { isInPlace: boolean; teamId: number | null }) => Promise<string>;

interface ShareAttempt {
  botId: string;
  /** The backend makes one copy for each of these, however often it is sent. */
  scope: string;
  copyId: string | null;
}

export function createShareBot({
  desktop,
  roster,
}: {
  desktop: Pick<DesktopClient, 'cloneOrvoBotAgentToTeam'>;
  roster: Pick<RosterStore, 'shareAgentInPlace' | 'agentNow' | 'noteServerRosterChanged'>;
}): ShareBot {
  let attempt: ShareAttempt | null = null;

  async function shareInPlace(botId: string, teamId: number | null) {
    if (teamId === null) throw new ShareRefusalError({ mode: 'in-place', kind: 'no_team' });
    const { kind } = await roster.shareAgentInPlace(botId, teamId).result;
    if (kind !== 'shared') throw new ShareRefusalError({ mode: 'in-place', kind });
    return botId;
  }

  async function shareCopy(botId: string, teamId: number | null) {
    const last = attempt?.botId === botId ? attempt : null;
    const isRepeat = last !== null && (last.copyId === null || roster.agentNow(last.copyId) !== undefined);
    const scope = isRepeat ? last.scope : `share:${crypto.randomUUID()}`;
    attempt = { botId, scope, copyId: null };
    const result = await desktop.cloneOrvoBotAgentToTeam({
      agentId: botId,
      offerEntryId: scope,
      ...(teamId !== null && { teamId }),
    });
    if (result.kind !== 'cloned') throw new ShareRefusalError({ mode: 'copy', kind: result.kind });
    attempt = { botId, scope, copyId: result.agentId };
    roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false });
    return result.agentId;
  }

  return (botId, { isInPlace, teamId }) => (isInPlace ? shareInPlace : shareCopy)(botId, teamId);
}
