import type { ReactNode } from 'react';
import type { ChatLine } from './chatLine.ts';

interface ShownLine {
  /** When it changes, a new line replaces the old one. */
  key: string;
  item: ReactNode;
}

/** `forcesName`: shows only the Bot's name, since the conversation itself is open and says the rest. */
export function pageStageChatLine(
  line: ChatLine,
  forcesName: boolean,
  agentName: string,
  working: ReactNode,
): ShownLine {
  const name = <bdi>{agentName}</bdi>;
  if (forcesName) return { key: 'name', item: name };
  switch (line.kind) {
    case 'working':
      return { key: 'working', item: working };
    case 'reply':
      return {
        key: `reply-${line.reply.entryId}`,
        item: (
          <span data-page-stage-chat-reply={line.isUnread ? 'unread' : 'read'} dir="auto">
            {line.reply.text}
          </span>
        ),
      };
    case 'message':
      return { key: 'message', item: <span dir="auto">{line.text}</span> };
    case 'name':
      return { key: 'agent-name', item: name };
  }
}
