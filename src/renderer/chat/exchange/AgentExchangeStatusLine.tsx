import type { ReadState } from '../../../foundation/resources/readState.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { TranscriptLoading, TranscriptFailed } from '../transcript/states/TranscriptPlaceholder.tsx';
import type { ViewedChat } from '../transcript/useSteadyAgent.ts';
import { text } from './messages.ts';

export interface AgentExchangeStatusLineProps {
  chat: ViewedChat;
  status: ReadState<unknown>['status'];
  isEmpty: boolean;
}

export function AgentExchangeStatusLine({ chat, status, isEmpty }: AgentExchangeStatusLineProps) {
  const say = useTranslate();
  if (status === 'loading') return <TranscriptLoading />;
  if (status === 'failed') return <TranscriptFailed chat={chat} />;
  return isEmpty && <KitText color="tertiary">{say(text.noMessages)}</KitText>;
}
