import { type ReactNode, useEffect, useRef } from 'react';
import type { InviteSender } from '../../../contracts/host/botAccess.ts';
import { AgentPhotoOrMark } from '../../avatars/AgentAvatar.tsx';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { useAddAccountLoop } from '../../client/account/useAddAccountLoop.ts';
import type { InviteStage, ShownInvite } from '../../client/invites/agentInvite.ts';
import { useAcceptAgentInvite } from '../../client/invites/useAcceptAgentInvite.ts';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { KitDialog, KitDialogDescription } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconAvatar } from '../sharing/picker/shareAvatars.tsx';
import './receivedInvite.css';
import { text } from './messages.ts';

const MARK_PX = 72;

export function AgentInviteDialog({ invite: { link, stage } }: { invite: ShownInvite }) {
  const say = useTranslate();
  const { loadPreview, dismiss } = useAcceptAgentInvite();
  const dialog = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (link) reportOutcome('agent-invite', loadPreview());
  }, [link, loadPreview]);
  return (
    <KitDialog
      ref={dialog}
      open
      size="md"
      variant="rich"
      className="tamb-agent-invite-dialog"
      aria-label={say(text.label)}
      initialFocus={dialog}
      onClose={dismiss}
    >
      <StageView stage={stage} />
    </KitDialog>
  );
}

function StageView({ stage }: { stage: InviteStage }) {
  const say = useTranslate();
  const { accept, loadPreview, dismiss } = useAcceptAgentInvite();
  const addAccount = useAddAccountLoop();
  const mark = <IconAvatar icon="mail" size={MARK_PX} />;
  const close = <KitDialogAction onClick={dismiss}>{say(text.close)}</KitDialogAction>;
  const primary = (label: string, onClick: () => void, isPending = false) => (
    <KitDialogAction variant="primary" isPending={isPending} disabled={isPending} onClick={onClick}>
      {label}
    </KitDialogAction>
  );

  switch (stage.kind) {
    case 'loading':
      return (
        <KitText as="div" level="body2" color="secondary" className="tamb-agent-invite" role="status">
          <KitSpinner />
          {say(text.opening)}
        </KitText>
      );
    case 'open': {
      const { bot, sender, acceptance } = stage;
      const isAccepting = acceptance === 'pending';
      return (
        <Layout
          sender={sender}
          mark={<AgentPhotoOrMark agent={{ ...bot, id: bot.agentId }} sizePx={MARK_PX} />}
          title={bot.name}
          detail={say(text.invitation)}
          failure={acceptance === 'failed' && say(text.notAccepted)}
        >
          <KitDialogAction disabled={isAccepting} onClick={dismiss}>
            {say(text.notNow)}
          </KitDialogAction>
          {primary(say(text.accept), () => reportOutcome('agent-invite', accept()), isAccepting)}
        </Layout>
      );
    }
    case 'wrong-account':
      return (
        <Layout
          sender={stage.sender}
          mark={mark}
          title={say(text.wrongAccount)}
          detail={say(text.wrongAccountDetail)}
        >
          {close}
          {primary(say(text.switchAccount), () => {
            dismiss();
            reportOutcome('agent-invite-switch-account', addAccount());
          })}
        </Layout>
      );
    case 'ended': {
      const name = stage.sender?.displayName.trim();
      const detail = name ? say(text.endedNamedDetail, { name }) : say(text.endedDetail);
      return (
        <Layout sender={stage.sender} mark={mark} title={say(text.ended)} detail={detail}>
          {close}
        </Layout>
      );
    }
    case 'invalid':
      return (
        <Layout mark={mark} title={say(text.invalid)} detail={say(text.invalidDetail)}>
          {close}
        </Layout>
      );
    case 'unavailable':
      return (
        <Layout mark={mark} title={say(text.unavailable)} detail={say(text.unavailableDetail)}>
          {close}
          {primary(say(text.tryAgain), () => reportOutcome('agent-invite', loadPreview()))}
        </Layout>
      );
  }
}

interface LayoutProps {
  sender?: InviteSender | null;
  mark: ReactNode;
  title: string;
  detail: string;
  failure?: string | false;
  /** The actions. */
  children: ReactNode;
}

const Layout = ({ sender, mark, title, detail, failure, children }: LayoutProps) => (
  <div className="tamb-agent-invite">
    {sender?.displayName.trim() && <SenderPill sender={sender} />}
    <span aria-hidden>{mark}</span>
    <div aria-live="polite">
      <KitText as="h2" level="heading3" dir="auto">
        {title}
      </KitText>
      <KitDialogDescription size="md" color="secondary">
        {detail}
      </KitDialogDescription>
    </div>
    {failure && (
      <KitText as="p" level="body2" color="red" role="alert">
        {failure}
      </KitText>
    )}
    <footer>{children}</footer>
  </div>
);

function SenderPill({ sender: { displayName: name, avatarPhoto } }: { sender: InviteSender }) {
  const person = { name, email: '', avatarPhoto };
  return (
    <KitText as="p" level="body2" color="secondary" className="tamb-agent-invite__sender">
      <PersonMonogramAvatar person={person} sizePx={22} />
      <span>
        <Message id={text.invitedYou} values={{ name }} components={{ 0: <b dir="auto" title={name} /> }} />
      </span>
    </KitText>
  );
}
