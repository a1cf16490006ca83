import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** Without a keyring every start leads to the sign-in, so this is the one place that has to say why. */
export function KeyringNotice() {
  const say = useTranslate();
  const { savedAccounts, boot } = useClient();
  const isInMemory = useStoreSelector(
    savedAccounts.snapshots,
    (list) => shownValue(list)?.isInMemoryOnly === true,
  );
  // A boot that is under way resets the list.
  const hasBooted = useStore(boot).status !== 'restoring';
  useEffect(() => {
    if (hasBooted) void savedAccounts.refresh();
  }, [hasBooted, savedAccounts]);
  return isInMemory && <KitNotice icon="key" title={say(text.notKept)} body={say(text.notKeptDetail)} />;
}
