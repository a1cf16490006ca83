import { expect, test, vi } from 'vitest';
import type { VaultMoveResult } from '../../../../contracts/host/onePassword.ts';
import { moveVaultItems, type VaultMoveProgress } from './moveVaultItems.ts';

const items = ['a', 'b', 'c'].map((itemId) => ({ itemId, title: '' }));

test('a login that can’t be moved doesn’t stop the others, and a retry continues the count', async () => {
  const told: VaultMoveProgress[] = [];
  const moveItem = vi.fn(async (itemId: string): Promise<VaultMoveResult> => {
    if (itemId === 'b') throw new Error('locked');
    return { ok: true };
  });
  const plan = { destinationVaultName: 'New', moveItem, tell: (one: VaultMoveProgress) => told.push(one) };
  expect(await moveVaultItems({ ...plan, items, movedCount: 0 })).toBe(false);
  const failed = [items[1]!];
  expect(told).toEqual([
    ...[1, 2, 3].map((done) => ({ kind: 'moving', done, total: 3 })),
    { kind: 'partial', destinationVaultName: 'New', failed, movedCount: 2, message: 'locked' },
  ]);
  moveItem.mockResolvedValueOnce({ ok: false, message: 'still locked' });
  await moveVaultItems({ ...plan, items: failed, movedCount: 2 });
  expect(told.at(-1)).toMatchObject({ kind: 'partial', movedCount: 2, message: 'still locked' });
  moveItem.mockResolvedValueOnce({ ok: true });
  expect(await moveVaultItems({ ...plan, items: failed, movedCount: 2 })).toBe(true);
  expect(told.at(-1)).toEqual({ kind: 'idle' });
});
