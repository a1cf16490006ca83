import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** In a group chat, one of its members asks. */
export const askingBotIdOf = ({ targeted, author }: SendMessageEntry, agentId: string): string =>
  targeted?.answerAt?.agentId ?? author?.id ?? agentId;

export function useAskingBotName(entry: SendMessageEntry): string {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const { name } = useAgentLabel(useRosterBot(askingBotIdOf(entry, agentId)));
  return visibleLineOf(name.trim()) || say(text.someBot);
}
