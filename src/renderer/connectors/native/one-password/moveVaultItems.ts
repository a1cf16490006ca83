import type { VaultMoveItem, VaultMoveResult } from '../../../../contracts/host/onePassword.ts';

export type VaultMoveProgress =
  | { kind: 'idle' }
  /** `done` counts from 1, and includes the item that is being moved. */
  | { kind: 'moving'; done: number; total: number }
  | {
      kind: 'partial';
      destinationVaultName: string;
      failed: VaultMoveItem[];
      movedCount: number;
      /** Why the last of the failed items stayed. */
      message: string;
    };

export const moveItemLabel = ({ itemId, title }: VaultMoveItem): string => title || itemId;

interface VaultMove {
  items: readonly VaultMoveItem[];
  destinationVaultName: string;
  /** How many items earlier tries have moved. */
  movedCount: number;
  moveItem(itemId: string): Promise<VaultMoveResult>;
  tell(progress: VaultMoveProgress): void;
}

/** Moves one item after another. One that stays behind doesn't hold up the others. Returns whether all have moved. */
export async function moveVaultItems(move: VaultMove): Promise<boolean> {
  const { items, destinationVaultName, moveItem, tell } = move;
  const failed: VaultMoveItem[] = [];
  let message = '';
  for (const [index, item] of items.entries()) {
    tell({ kind: 'moving', done: index + 1, total: items.length });
    const result = await moveItem(item.itemId).catch((error: unknown) => ({
      ok: false as const,
      message: error instanceof Error ? error.message : String(error),
    }));
    if (result.ok) continue;
    failed.push(item);
    message = result.message;
  }
  const movedCount = move.movedCount + items.length - failed.length;
  tell(
    failed.length > 0
      ? { kind: 'partial', destinationVaultName, failed, movedCount, message }
      : { kind: 'idle' },
  );
  return failed.length === 0;
}
