import type { InviteCapUsage } from '../../../../contracts/host/botAccess.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { IconAvatar } from '../picker/shareAvatars.tsx';
import { RemoveButton } from '../team-access/RemoveButton.tsx';
import { ShareRow } from '../ShareRow.tsx';
import { type InviteRow, inviteExpiryOf } from './inviteRows.ts';
import { text } from './messages.ts';
import type { InviteSends } from './useInviteSends.ts';

const expiryTexts = {
  days: text.expiresInDays,
  tomorrow: text.expiresTomorrow,
  hours: text.expiresInHours,
  today: text.expiresToday,
};

export const InviteList = ({ rows, sends }: { rows: readonly InviteRow[]; sends: InviteSends }) => (
  <ul className="tamb-share-list">
    {rows.map((row) => (
      <InviteItem key={row.email} {...{ row, sends }} />
    ))}
  </ul>
);

function InviteItem({ row, sends }: { row: InviteRow; sends: InviteSends }) {
  const say = useTranslate();
  const nowMs = useNowMs();
  const { email } = row;
  const identity = { avatar: <IconAvatar icon="mail" />, name: email, tooltip: email };
  const send = () => void sends.send(email);
  if (row.kind === 'failed')
    return (
      <ShareRow
        {...identity}
        failure={row.isTeamAccount ? say(text.teamAccountExplained, { reason: row.reason }) : row.reason}
      >
        <Button size="sm" onClick={send}>
          {say(text.tryAgain)}
        </Button>
        <RemoveButton
          name={email}
          label={say(text.dismiss, { email })}
          onRemove={() => sends.forget(email)}
        />
      </ShareRow>
    );

  const expiry = row.invite && inviteExpiryOf(row.invite.expiresAtMs, nowMs);
  const isCopied = sends.copiedEmail === email;
  return (
    <ShareRow
      {...identity}
      subtitle={expiry && say(expiryTexts[expiry.unit], expiry)}
      pending={{
        isPending: row.isPending,
        label: say(text.sending),
        announcement: say(text.sendingTo, { email }),
      }}
    >
      <IconButton
        icon={isCopied ? 'check' : 'link'}
        size="sm"
        variant="ghost"
        title={say(isCopied ? text.copied : text.copyLink)}
        aria-label={isCopied ? say(text.copied) : say(text.copyLinkFor, { email })}
        onClick={() => void sends.copyLink(email)}
      />
      <IconButton
        icon="paperplane"
        size="sm"
        variant="ghost"
        title={say(text.resend)}
        aria-label={say(text.resendTo, { email })}
        onClick={send}
      />
      <RemoveButton
        name={email}
        label={say(text.revoke, { email })}
        onRemove={() => void sends.revoke(email)}
      />
    </ShareRow>
  );
}

export function InvitesLeft({ usage: { used, limit } }: { usage: InviteCapUsage }) {
  const say = useTranslate();
  const count = Math.max(0, limit - used);
  return (
    <span className="tamb-share-row__controls">
      {count === 0 && <Icon name="exclamation-triangle" size="sm" color="yellow" />}
      <Tooltip content={say(text.noneLeftDetail)} disabled={count > 0}>
        <KitText level="label" color="tertiary">
          {say(text.invitesLeft, { count })}
        </KitText>
      </Tooltip>
      <Tooltip content={say(text.capDetail, { limit })} openDelay={0} closeOnClick={false}>
        <IconButton icon="info" size="xs" variant="ghost" aria-label={say(text.details)} />
      </Tooltip>
    </span>
  );
}
