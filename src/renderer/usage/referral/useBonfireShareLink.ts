import { useState } from 'react';
import { zellComposeUrlOf } from '../../../foundation/model/links/zellLinks.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import type { ReferralLink } from '../../client/offers/referralInvites.ts';
import { useClient } from '../../client/useClient.tsx';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export type ShareChannel = 'copy' | 'post';

/** Shares the user's own link, which is made when it is first shared. */
export function useBonfireShareLink(existingLink: ReferralLink | null) {
  const say = useTranslate();
  const { bonfire, reports, accountScope } = useClient();
  const openLink = useLinkOpener();
  const showToast = useShowToast();
  const [isCopied, copy] = useCopiedFlag();
  const [pending, setPending] = useState<ShareChannel | null>(null);

  const share = ({ url, codeId }: ReferralLink, channel: ShareChannel) => {
    const shareChannel = channel === 'copy' ? 'copy' : 'zell';
    reports.reportReferral({ action: 'code_shared', codeId, shareChannel });
    if (channel === 'post') openLink(zellComposeUrlOf({ text: say(text.postText), url }));
  };
  const makeAndShare = async (channel: ShareChannel) => {
    const account = accountScope();
    setPending(channel);
    try {
      const making = bonfire.createLink();
      if (channel === 'copy') void copy(making.then(({ url }) => url));
      const link = await making;
      if (account.aborted) return;
      reports.reportReferral({ action: 'code_created', codeId: link.codeId });
      share(link, channel);
    } catch (error) {
      if (account.aborted) return;
      captureError(error, {
        area: 'bonfire',
        tags: { error_tag: error instanceof Error ? error.name : 'unknown' },
      });
      showToast({ kind: 'error', text: say(text.linkFailed) });
    } finally {
      setPending(null);
    }
  };
  return {
    pending,
    isCopied,
    run(channel: ShareChannel) {
      if (!existingLink) {
        if (pending === null) void makeAndShare(channel);
        return;
      }
      if (channel === 'copy') void copy(existingLink.url);
      share(existingLink, channel);
    },
  };
}
