import { useMemo } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type Exchange, useExchangeEntries } from '../../exchange/exchangeEntries.ts';
import { entriesToSearch } from '../../find/entriesToSearch.ts';
import { FindInChat, type FindInChatProps } from '../../find/FindInChat.tsx';
import { text } from '../messages.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';

export interface ChatFindProps extends Omit<FindInChatProps, 'agentId' | 'entries' | 'hasOlder' | 'label'> {
  chat: ViewedChat;
  exchange: Exchange | null;
}

/** Find over what the stage shows. */
export function ChatFind({ chat, exchange, ...find }: ChatFindProps) {
  const say = useTranslate();
  const { entries, hasOlder } = useStore(useClient().transcript.snapshotsFor(chat.agent.id, chat));
  const exchanged = useExchangeEntries(entries, { id: chat.agent.id, name: chat.name }, exchange?.peerId);
  const shown = exchange ? exchanged : entries;
  return (
    <FindInChat
      {...find}
      agentId={chat.agent.id}
      label={say(text.findInChat)}
      entries={useMemo(() => entriesToSearch(shown), [shown])}
      hasOlder={hasOlder}
    />
  );
}
