import { flag, nonEmptyText, text } from '../../../../foundation/validate/namedValidators.ts';
import { payloadMapped } from '../../../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import {
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcUnknown,
  type RpcValidator,
} from '../../../../foundation/validate/rpcValidator.ts';
import type { ComposerDraft } from './composerDraft.ts';
import { type DraftSlot, emptySlot } from './draftSlot.ts';

export const storedAttachment = payloadMapped(
  rpcObject({ path: text, name: text, size: rpcOptional(rpcUnknown()) }),
  ({ size, ...file }) => (typeof size === 'number' && Number.isFinite(size) ? { ...file, size } : file),
);

export const storedDraft: RpcValidator<ComposerDraft> = rpcObject({
  prompt: text,
  attachments: rpcArray(storedAttachment),
  richText: rpcOptional(text),
  replyToId: rpcOptional(text),
  replySessionId: rpcOptional(text),
  replyQuote: rpcOptional(text),
  isFork: rpcOptional(flag),
  taskId: rpcOptional(text),
});

const storedSlot = rpcObject({
  draft: rpcOptional(rpcNullable(storedDraft)),
  draftId: rpcOptional(rpcNullable(nonEmptyText)),
  contentId: rpcOptional(rpcNullable(nonEmptyText)),
  recovery: rpcOptional(rpcNullable(storedDraft)),
});

export function parseDraftSlot(value: unknown): DraftSlot | null {
  if (Array.isArray(value)) return emptySlot;
  const checked = storedSlot.check(value, []);
  if (!checked.ok) return null;
  const { draft = null, draftId = null, recovery = null } = checked.value;
  const contentId = checked.value.contentId ?? draftId;
  return draft === null && contentId !== null ? null : { draft, draftId, contentId, recovery };
}

/** The older layout had all slots in one record, by their keys. A damaged one is left out alone. */
export function parseLegacyRoot(value: unknown): [slotKey: string, slot: DraftSlot][] | null {
  if (!isUnknownRecord(value)) return null;
  return Object.entries(value).flatMap(([slotKey, stored]) => {
    const slot = slotKey === '' ? null : parseDraftSlot(stored);
    return slot ? [[slotKey, slot]] : [];
  });
}
