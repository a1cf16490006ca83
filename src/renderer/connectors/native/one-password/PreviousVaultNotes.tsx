import { useState } from 'react';
import type { OnePasswordPreviousVault, VaultMoveItem } from '../../../../contracts/host/onePassword.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { moveItemLabel, moveVaultItems, type VaultMoveProgress } from './moveVaultItems.ts';

/** One for each vault that the account used before and that still holds logins. */
export function PreviousVaultNotes() {
  const vaults = useStoreSelector(
    useClient().credentials.snapshots,
    (state) => shownValue(state)?.previousVaults,
  );
  return vaults?.map((vault) => <PreviousVaultNote key={vault.connectionId} vault={vault} />);
}

function PreviousVaultNote({ vault }: { vault: OnePasswordPreviousVault }) {
  const { say, locale } = useTexts();
  const { credentials } = useClient();
  const { connectionId, vaultName, itemCount } = vault;
  const [progress, setProgress] = useState<VaultMoveProgress>({ kind: 'idle' });
  const [mustMoveByHand, setMustMoveByHand] = useState(false);
  const partial = progress.kind === 'partial' ? progress : null;

  const move = useAction(async () => {
    let plan: { items: readonly VaultMoveItem[]; destinationVaultName: string } | null = partial && {
      items: partial.failed,
      destinationVaultName: partial.destinationVaultName,
    };
    plan ??= await credentials.previewMove(connectionId);
    if (plan === null) return setMustMoveByHand(true);
    const hasMovedAll = await moveVaultItems({
      ...plan,
      movedCount: partial?.movedCount ?? 0,
      moveItem: async (itemId) => credentials.moveItem({ connectionId, itemId }),
      tell: setProgress,
    });
    if (hasMovedAll) await credentials.sync();
  });

  const names = new Intl.ListFormat(locale).format(partial?.failed.map(moveItemLabel) ?? []);
  const body = partial
    ? say(text.movedSome, { moved: partial.movedCount, vaultName: partial.destinationVaultName, names })
    : mustMoveByHand
      ? say(text.moveByHand)
      : say(text.previousVaultHint, { count: itemCount });
  return (
    <KitNotice
      title={say(text.previousVault, { vaultName })}
      body={
        <>
          {move.failure !== null ? say(sharedText.actionFailed) : body}
          {partial && ` ${partial.message}`}
        </>
      }
      actions={
        !mustMoveByHand && (
          <Button
            size="sm"
            isPending={move.isPending}
            pendingLabel={progress.kind === 'moving' ? say(text.moving, progress) : say(text.moveAll)}
            onClick={() => move.dispatch()}
          >
            {say(partial ? text.moveAgain : text.moveAll)}
          </Button>
        )
      }
    />
  );
}
