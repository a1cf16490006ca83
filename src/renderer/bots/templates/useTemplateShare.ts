import { useState } from 'react';
import { type BotTemplate, visibilityOnceActive } from '../../../foundation/model/bots/botTemplate.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useTemplateExportPolicy } from '../../client/templates/useBotTemplate.ts';
import { useClient } from '../../client/useClient.tsx';
import { useCopyStatus } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export type TemplateShare = ReturnType<typeof useTemplateShare>;

/** Publishing this version of a template, and its link once that is done. */
export function useTemplateShare(template: BotTemplate) {
  const { shareId, shareUrl, version, activeVersion, published } = template;
  const say = useTranslate();
  const showToast = useShowToast();
  const reach = useTemplateExportPolicy()?.reach;
  const publishing = useAction(useClient().botTemplates.publish);
  const { status: copyStatus, copy } = useCopyStatus();
  const [spinSignal, setSpinSignal] = useState(0);
  const isAllowed = reach === 'anyone' || (reach === 'team' && visibilityOnceActive(template) === 'team');

  async function publish() {
    if (version === undefined || publishing.isPending) return;
    if (await publishing.attempt(shareId, version)) setSpinSignal((count) => count + 1);
    else showToast({ kind: 'error', text: say(text.publishFailed) });
  }

  return {
    template,
    // A version newer than the active one is a draft, although its template is published.
    isPublished: published === true && shareUrl !== '' && (version ?? 0) <= (activeVersion ?? Infinity),
    isAvailable: isAllowed && version !== undefined && published !== undefined,
    isPublishing: publishing.isPending,
    publish: () => void publish(),
    copyLink: () => void copy(shareUrl),
    copyStatus,
    spinSignal,
  };
}
