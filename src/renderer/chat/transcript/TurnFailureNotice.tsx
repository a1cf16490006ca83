import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

export interface TurnFailureNoticeProps {
  agent: AgentRow;
  entries: readonly TranscriptEntry[];
  onAskAgain: (prompt: string) => void;
}

/** The Bot's last turn has failed, and nothing has been said since. */
export function TurnFailureNotice({ agent, entries, onAskAgain }: TurnFailureNoticeProps) {
  const say = useTranslate();
  const { isRunning, lastTurnSettlement, name } = agent;
  const last = entries.at(-1);
  if (isRunning || lastTurnSettlement?.outcome !== 'failed') return null;
  if (last?.kind !== 'message' || last.clientNonce !== lastTurnSettlement.clientNonce) return null;
  return (
    <KitNotice
      sentiment="danger"
      role="alert"
      title={say(text.turnFailed, { name })}
      body={say(text.turnFailedDetail)}
      actions={
        <KitBannerButton kind="secondary" onClick={() => onAskAgain(last.content)}>
          {say(text.askAgain)}
        </KitBannerButton>
      }
    />
  );
}
