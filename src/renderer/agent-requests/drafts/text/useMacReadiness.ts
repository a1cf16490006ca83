import { useCallback, useEffect, useState } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { createDocumentActivitySource } from '../../../../foundation/page/documentActivity.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { macReadinessOf } from './readiness.ts';

const RECHECK_MS = 3000;
const TRY_AGAIN_AFTER_MS = 15_000;

/** The system tells nobody of a change, so a draft that waits for its Mac asks again while the window can be seen. */
export function useMacReadiness({
  isGroupUnconfirmed,
  isOpen,
}: {
  isGroupUnconfirmed: boolean;
  isOpen: boolean;
}) {
  const { machines, messagesAccess, clock } = useClient();
  const roster = useStore(machines.snapshots);
  const enablement = useStore(messagesAccess.enablement.snapshots);
  const capabilities = useStore(messagesAccess.capabilities.snapshots);
  const permissions = useStore(messagesAccess.permissions.snapshots);
  const readiness = macReadinessOf({
    hasMessages: messagesAccess.canGrantHere,
    isGroupUnconfirmed,
    machines: shownValue(roster)?.machines,
    isMessagesOn: shownValue(enablement),
    isSendingOn: shownValue(capabilities)?.send,
    automation: shownValue(permissions)?.automation,
    readFailed: [roster, enablement, capabilities, permissions].some(
      ({ status }) => status === 'failed' || status === 'unavailable',
    ),
  });

  const recheck = useCallback(
    () =>
      Promise.all(
        [machines, messagesAccess.enablement, messagesAccess.capabilities, messagesAccess.permissions].map(
          (read) => read.refresh(),
        ),
      ),
    [machines, messagesAccess],
  );
  const [isTryAgainDue, setIsTryAgainDue] = useState(false);
  const isWaiting = isOpen && !['ready', 'not-on-mac', 'group-unconfirmed'].includes(readiness.kind);
  useEffect(() => {
    if (!isWaiting) return;
    const activity = createDocumentActivitySource();
    const rechecks = createPollingPolicy({
      name: 'text-draft-recheck',
      intervalMs: RECHECK_MS,
      hiddenIntervalMs: null,
      activity,
      clock,
    }).start(recheck);
    const due = createDelayPolicy({ name: 'mac-readiness-retry', delayMs: TRY_AGAIN_AFTER_MS, clock }).arm(
      () => setIsTryAgainDue(true),
    );
    return () => {
      rechecks.dispose();
      due.dispose();
      setIsTryAgainDue(false);
    };
  }, [isWaiting, recheck, clock]);
  return { readiness, tryAgain: isTryAgainDue ? () => void recheck() : undefined };
}
