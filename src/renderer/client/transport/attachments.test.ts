import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import type { AttachmentAdapterDeps } from './attachments.ts';
import { createAttachmentAdapter } from './attachments.ts';

test('a long file without a path crosses in pieces, and comes together whole under its own name', async () => {
  const held = new Map<string, Buffer>();
  const crossed: number[] = [];
  const calls = {
    async stageAttachmentBytes({ filename, bytes }: { filename: string; bytes: Uint8Array }) {
      crossed.push(bytes.length);
      held.set(`/staged/${filename}`, Buffer.from(bytes));
      return { ok: true, path: `/staged/${filename}` };
    },
    async extendStagedAttachment({ path, bytes }: { path: string; bytes: Uint8Array }) {
      crossed.push(bytes.length);
      held.set(path, Buffer.concat([held.get(path)!, bytes]));
    },
    async stageAttachmentPath({ filename, sourcePath }: { filename: string; sourcePath: string }) {
      held.set(`/staged/${filename}`, held.get(sourcePath)!);
      return { ok: true, path: `/staged/${filename}` };
    },
    discardStagedAttachment: async ({ path }: { path: string }) => void held.delete(path),
  } as unknown as AttachmentAdapterDeps['calls'];
  const { stageAttachmentFile } = createAttachmentAdapter({ calls, local: { pathOf: async () => null } });

  const bytes = randomBytes(1_500_000);
  const staged = await stageAttachmentFile({ filename: 'a.png', file: new File([bytes], 'a.png') });
  expect(staged).toEqual({ ok: true, path: '/staged/a.png' });
  expect([...held.keys()]).toEqual(['/staged/a.png']);
  expect(held.get('/staged/a.png')!.equals(bytes)).toBe(true);
  expect(Math.max(...crossed)).toBeLessThan(1_000_000);
});
