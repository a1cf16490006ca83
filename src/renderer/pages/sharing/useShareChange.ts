import { useEffect, useRef, useState } from 'react';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { ChangeOutcome } from './applyPeopleChange.ts';
import { text } from './messages.ts';
import { createShareSavePhase } from './savePhase.ts';

/** Shown in the popover after a failure. */
export interface ShareFailure {
  text: string;
  retry(): void;
}

/** Runs changes of a page's share, one at a time, and says how each fares. */
export function useShareChange() {
  const say = useTranslate();
  const { accountScope } = useClient();
  const showToast = useShowToast();
  const [save] = useState(createShareSavePhase);
  useEffect(() => save.dispose, [save]);
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<ShareFailure | null>(null);
  const popupRef = useRef<HTMLDivElement>(null);

  async function run(change: () => Promise<ChangeOutcome>): Promise<void> {
    const account = accountScope();
    setFailure(null);
    setBusy(true);
    try {
      const outcome = await save.track(change(), (result) => result === 'done');
      if (outcome === 'changed') showToast({ kind: 'error', text: say(text.changed) });
    } catch (error) {
      if (account.aborted) return;
      captureError(error, {
        area: 'canvas-share-access',
        level: 'warning',
        tags: { error_tag: error instanceof Error ? error.name : 'unknown' },
      });
      setFailure({ text: say(text.notUpdated), retry: () => void run(change) });
      // After closing the popover, the user would think that the change was made.
      if (!popupRef.current) showToast({ kind: 'error', text: say(text.notUpdated) });
    } finally {
      setBusy(false);
    }
  }
  return {
    phase: save.phase,
    isBusy,
    failure,
    /** For the element that shows the failure. */
    popupRef,
    run: (change: () => Promise<ChangeOutcome>) => void run(change),
  };
}
