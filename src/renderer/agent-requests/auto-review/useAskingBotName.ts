import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Name of the Bot that asks: in a group chat, one of its members. */
export function useAskingBotName({ targeted, author }: SendMessageEntry): string {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  const { name } = useAgentLabel(useRosterBot(targeted?.answerAt?.agentId ?? author?.id ?? agentId));
  return visibleLineOf(name.trim()) || say(text.someBot);
}
