import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import { useState } from 'react';
import type { InviteCreation } from '../../../../contracts/host/botAccess.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { useBotInvites } from '../../../client/sharing/botInvites.ts';
import { shareFailureText } from '../../../client/sharing/shareFailureText.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useIsMounted } from '../../../platform/behaviours/useIsMounted.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { addressKeyOf, type SendFailure, type SendStatus } from './inviteRows.ts';
import { text } from './messages.ts';

type Creation = Extract<InviteCreation, { kind: 'created' }> | ({ kind: 'failed' } & SendFailure);

const refusalTexts = {
  invalid_email: text.invalidEmail,
  already_has_access: text.alreadyHasAccess,
  team_account: text.teamAccount,
  cap_reached: text.capReached,
  rate_limited: text.rateLimited,
};

function required(link: string | null): string {
  if (link === null) throw new Error('There is no link to copy.');
  return link;
}

export type InviteSends = ReturnType<typeof useInviteSends>;

/** What one popover has sent, copied and revoked. */
export function useInviteSends(agentId: string, invites: ReturnType<typeof useBotInvites>) {
  const { say, locale } = useTexts();
  const showToast = useShowToast();
  const { reports } = useClient();
  const [sends, setSends] = useState<ReadonlyMap<string, SendStatus>>(new Map());
  const [copiedEmail, setCopiedEmail] = useState<string | null>(null);
  const [status, setStatus] = useState('');
  const [popover] = useState(() => ({
    links: new Map<string, string>(),
    sending: new Set<string>(),
    linking: new Set<string>(),
  }));
  const isOpen = useIsMounted();

  const complain = (reason: string) => showToast({ kind: 'error', text: reason });
  const mark = (email: string, next: SendStatus | null) =>
    setSends((all) =>
      next ? new Map(all).set(email, next) : new Map([...all].filter(([key]) => key !== email)),
    );

  const create = async (email: string, via: 'email' | 'link'): Promise<Creation> => {
    try {
      const result = await invites.create(email, via === 'email');
      if (result.kind === 'refused') return { kind: 'failed', reason: result.message };
      if (result.kind !== 'created') {
        const reason = say(refusalTexts[result.kind]);
        return { kind: 'failed', reason, isTeamAccount: result.kind === 'team_account' };
      }
      reports.reportBotShare({ action: 'invite_sent', agentId, via });
      popover.links.set(addressKeyOf(result.invite.email), result.inviteUrl);
      return result;
    } catch (error) {
      return { kind: 'failed', reason: shareFailureText(say, error) };
    }
  };

  const linkFor = async (email: string): Promise<string | null> => {
    popover.linking.add(email);
    const result = await create(email, 'link');
    popover.linking.delete(email);
    if (result.kind === 'failed') {
      complain(result.reason);
      return null;
    }
    setStatus(
      result.reshared
        ? say(text.reshared, { email })
        : joinPhrasePieces(locale, [say(text.created), result.invite.email]),
    );
    return result.inviteUrl;
  };

  return {
    sends,
    copiedEmail,
    status,
    forget: (email: string) => mark(email, null),
    async send(email: string) {
      if (popover.sending.has(email)) return;
      popover.sending.add(email);
      mark(email, { kind: 'pending' });
      const result = await create(email, 'email');
      popover.sending.delete(email);
      if (result.kind === 'failed') return isOpen() ? mark(email, result) : complain(result.reason);
      const { invite, inviteEmailSent } = result;
      mark(email, null);
      const words = joinPhrasePieces(locale, [say(inviteEmailSent ? text.sent : text.created), invite.email]);
      setStatus(inviteEmailSent ? words : `${words}. ${say(text.notMailed)}`);
    },
    /** Resolves to whether the link is on the clipboard. */
    async copyLink(email: string): Promise<boolean> {
      if (popover.linking.has(email)) return false;
      const link = popover.links.get(email) ?? linkFor(email);
      try {
        await writeClipboard(typeof link === 'string' ? link : link.then(required));
        setCopiedEmail(email);
        return true;
      } catch {
        if ((await link) !== null) complain(say(text.notCopied));
        return false;
      }
    },
    async revoke(email: string) {
      // The invite's old link is no longer valid.
      popover.links.delete(email);
      setCopiedEmail((copied) => (copied === email ? null : copied));
      setStatus('');
      mark(email, null);
      await invites.revoke(email).catch((error: unknown) => complain(shareFailureText(say, error)));
    },
  };
}
