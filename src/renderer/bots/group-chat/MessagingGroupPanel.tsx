import { type ReactNode, useEffect, useId } from 'react';
import { useMessagingGroupChatLog } from '../../client/channels/useMessagingGroupChatLog.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ChatLines } from './ChatLines.tsx';
import './groupChat.css';
import { LeaveControl } from './LeaveControl.tsx';
import { text } from './messages.ts';

export interface MessagingGroupPanelProps {
  agentId: string;
  name: string;
  /** Shown in place of the chat's lines when there are none to show. */
  fallback(detail?: string): ReactNode;
}

export function MessagingGroupPanel({ agentId, name, fallback }: MessagingGroupPanelProps) {
  const say = useTranslate();
  const headingId = useId();
  const logs = useClient().orvoBotMessagingGroupChatLog;
  useEffect(() => logs.watch(agentId), [logs, agentId]);

  const layout = (chat: ReactNode, botReachable: boolean, leave?: ReactNode) => (
    <div className="tamb-group-chat">
      {chat}
      <footer data-has-control={leave ? '' : undefined}>
        <KitText as="p" level="label" color="tertiary" role="note">
          {say(botReachable ? text.reachable : text.unreachable, { name })}
        </KitText>
        {leave}
      </footer>
    </div>
  );
  const outOfChat = layout(fallback(), false);
  const panel = useMessagingGroupChatLog(agentId).row({
    loading: layout(fallback(), true),
    unavailable: outOfChat,
    value(log) {
      if (log.kind === 'unavailable' || (log.kind === 'ended' && !log.stillInChat)) return outOfChat;
      const chat =
        log.kind === 'shown' && log.lines.length > 0 ? (
          <ChatLines lines={log.lines} botName={name} />
        ) : (
          fallback(log.kind === 'host_left' ? say(text.hostLeft) : undefined)
        );
      return layout(chat, log.kind === 'shown', <LeaveControl agentId={agentId} name={name} />);
    },
  });
  return (
    <InfoPaneSection heading={say(text.groupChat)} headingId={headingId}>
      {panel}
    </InfoPaneSection>
  );
}
