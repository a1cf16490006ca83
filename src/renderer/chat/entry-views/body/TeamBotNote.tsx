import { type ReactNode, useEffect } from 'react';
import { SETUP_LINE_PREFIX } from '../../../../card-formats/teamSharedSetup.ts';
import { setupOf } from '../../rows/setup/seenStatuses.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { isMultiplayerBot, shareAudienceOf } from '../../../client/team/teamBotRules.ts';
import { MULTIPLAYER_GATE } from '../../../client/transcript/viewedSession.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import './teamBotNote.css';

const NOTE_GATE = 'orvo_bot_team_bot_note';

/** The note stands where a conversation begins. */
export function carriesTeamBotNote(entry: TranscriptEntry): boolean {
  // A team setup is drawn as many rows, further down; its opening line is the first.
  if (entry.id.startsWith(SETUP_LINE_PREFIX)) return entry.seq === 2;
  return entry.seq === 1 && setupOf(entry) === null;
}

/** Says what the users of a shared Bot have in common, and what is their own. */
export function TeamBotNote({ children }: { children: ReactNode }) {
  const { agentId } = useTranscriptInteractions();
  const say = useTranslate();
  const isMultiplayerOn = useFeatureGate(MULTIPLAYER_GATE);
  const isNoteOn = useFeatureGate(NOTE_GATE);
  const logExposure = useLogGateExposure();
  const applies = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => {
    const bot = agentsById.get(agentId);
    return bot !== undefined && isMultiplayerBot(bot, isMultiplayerOn) && shareAudienceOf(bot) === 'shared';
  });
  useEffect(() => {
    if (applies) logExposure(NOTE_GATE);
  }, [applies, logExposure]);
  return (
    <>
      {applies && isNoteOn && (
        <div role="note" className="tamb-team-bot-note">
          <strong>{say(text.teamBotNote)}</strong>
          {say(text.teamBotNoteConversation)}
          <br />
          {say(text.teamBotNoteMemory)}
        </div>
      )}
      {children}
    </>
  );
}
