import { useLayoutEffect, useRef, useState } from 'react';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { BotSharing } from '../../../client/sharing/botSharing.ts';
import type {
  GeneralAccess,
  GrantableRole,
  ShareChange,
  ShareSubject,
} from '../../../client/sharing/vocabulary.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useIsMounted } from '../../../platform/behaviours/useIsMounted.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ShareInterruption } from '../interruption.ts';
import { keyOfItem, memberOf, nameOfItem, type PickerItem, principalOfItem } from '../picker/candidates.ts';
import { type ShareRequest, useRunShareChange } from '../runShareChange.ts';
import type { PendingAdd, PendingAdds } from './memberRows.ts';

export const GENERAL_ACCESS_KEY = 'general-access';

/** Marks a control whose change is under way. */
export interface PendingMarker {
  kind: 'access' | 'role';
  change: ShareChange;
}

export type ShareEdits = ReturnType<typeof useShareEdits>;

const subjectOf = (item: PickerItem, viewerId?: number | null): ShareSubject => ({
  name: nameOfItem(item),
  isGroup: item.kind !== 'person',
  isViewer: item.kind === 'person' && item.person.userId === viewerId,
});

function withEntry<Value>(map: ReadonlyMap<string, Value>, key: string, value: Value | null) {
  const next = new Map(map);
  if (value === null) next.delete(key);
  else next.set(key, value);
  return next;
}

/** The changes that one popover has asked for, as its rows and controls show them. */
export function useShareEdits(botId: string, sharing: BotSharing, interruption: ShareInterruption) {
  const runChange = useRunShareChange(botId, sharing);
  const showToast = useShowToast();
  const [adds, setAdds] = useState<PendingAdds>(new Map());
  const [markers, setMarkers] = useState<ReadonlyMap<string, PendingMarker>>(new Map());
  const keysBeingAdded = useRef(new Set<string>());
  const isMounted = useIsMounted();
  const details = useRef(sharing.details);
  useLayoutEffect(() => void (details.current = sharing.details));
  const isListed = (key: string) =>
    shownValue(details.current)?.members.some((member) => keyOfItem(member) === key) ?? false;

  const run = (request: ShareRequest) => reportOutcome('bot-sharing', runChange(request));
  const setAdd = (key: string, add: PendingAdd | null) => setAdds((all) => withEntry(all, key, add));

  /** Resolves to whether the item has got a row. */
  const add = (item: PickerItem, role: GrantableRole) =>
    new Promise<boolean>((resolve) => {
      const key = keyOfItem(item);
      if (keysBeingAdded.current.has(key) || interruption.isWaiting) return resolve(false);
      const member = memberOf(item, role);
      const change = { kind: 'add', principal: principalOfItem(item), role } as const;
      const running = runChange({
        change,
        subject: subjectOf(item),
        interruption: interruption.alertFor(change, item),
        onPending() {
          keysBeingAdded.current.add(key);
          setAdd(key, { member, status: { kind: 'pending' } });
          resolve(true);
        },
        onSettled(end) {
          keysBeingAdded.current.delete(key);
          if (end.kind !== 'failed')
            return setAdd(key, end.kind === 'cancelled' ? null : { member, status: { kind: 'done' } });
          // Somebody else may have added them meanwhile, and take them off again.
          const isOnlyWhileListed = isListed(key);
          setAdd(key, { member, status: { kind: 'failed', reason: end.text, isOnlyWhileListed } });
          // With the popover closed, no row is left that could show the failure.
          if (!isMounted()) showToast({ kind: 'error', text: end.text, description: nameOfItem(item) });
        },
      });
      reportOutcome(
        'bot-sharing',
        running.finally(() => resolve(false)),
      );
    });

  const marking = (key: string, marker: PendingMarker) => ({
    change: marker.change,
    onPending: () => setMarkers((all) => withEntry(all, key, marker)),
    onSettled: () => setMarkers((all) => (all.get(key) === marker ? withEntry(all, key, null) : all)),
  });
  const changeMember = (item: PickerItem, marker: PendingMarker) =>
    run({
      subject: subjectOf(item, shownValue(sharing.details)?.viewer.userId),
      ...marking(keyOfItem(item), marker),
    });

  return {
    adds,
    markers,
    add,
    forgetAdd: (key: string) => setAdd(key, null),
    setRole: (item: PickerItem, role: GrantableRole) =>
      changeMember(item, {
        kind: 'role',
        change: { kind: 'set-role', principal: principalOfItem(item), role },
      }),
    remove: (item: PickerItem) =>
      changeMember(item, { kind: 'access', change: { kind: 'remove', principal: principalOfItem(item) } }),
    setGeneralAccess(access: GeneralAccess, name: string, kind: PendingMarker['kind']) {
      const change = { kind: 'set-general-access', access } as const;
      run({
        subject: { name, isGroup: true },
        interruption: interruption.alertFor(change),
        ...marking(GENERAL_ACCESS_KEY, { kind, change }),
      });
    },
    /** For a Bot whose link leads nowhere until it is published. */
    createLink: (onCreated: () => void) =>
      run({
        change: { kind: 'create-link' },
        subject: { name: '', isGroup: true },
        interruption: interruption.linkAlert(),
        onSettled: ({ kind }) => kind === 'updated' && onCreated(),
      }),
  };
}
