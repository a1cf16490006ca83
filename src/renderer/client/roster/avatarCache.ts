import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

export interface CachedAvatar {
  version: string;
  dataUrl: string;
}

/** One account's pictures of Bots. The saved roster and the server's rows name only their versions. */
export interface AvatarCache {
  get(id: string): CachedAvatar | undefined;
  remember(id: string, avatar: CachedAvatar): void;
  forget(id: string): void;
  restore(accountSlot: string | null): Promise<void>;
  dispose(): void;
}

const MAX_AVATARS = 64;

const storedAvatars = rpcObject({
  entries: rpcArray(rpcObject({ id: nonEmptyText, version: nonEmptyText, dataUrl: text })),
});

function parseStored(value: unknown) {
  const checked = storedAvatars.check(value, []);
  if (!checked.ok) return null;
  const { entries } = checked.value;
  if (new Set(entries.map(({ id }) => id)).size !== entries.length) return null;
  return { entries: entries.filter(({ dataUrl }) => dataUrl.startsWith('data:')) };
}

export function createAvatarCache(registry: SliceRegistry): AvatarCache {
  const slice = createPersistedSlice({ registry, slice: 'avatar-data', parse: parseStored });
  /** The oldest first. */
  const avatars = new Map<string, CachedAvatar>();
  let isSaveDue = false;

  /** A whole roster brings many pictures, which are saved in one go. */
  const save = () => {
    if (isSaveDue) return;
    isSaveDue = true;
    queueMicrotask(() => {
      isSaveDue = false;
      slice.write({ entries: [...avatars].map(([id, avatar]) => ({ id, ...avatar })) });
    });
  };

  return {
    get: (id) => avatars.get(id),
    remember(id, { version, dataUrl }) {
      const known = avatars.get(id);
      if (known?.version === version && known.dataUrl === dataUrl) return;
      avatars.delete(id);
      avatars.set(id, { version, dataUrl });
      for (const oldest of [...avatars.keys()].slice(0, -MAX_AVATARS)) avatars.delete(oldest);
      save();
    },
    forget(id) {
      if (avatars.delete(id)) save();
    },
    async restore(accountSlot) {
      const stored = await slice.restore(accountSlot);
      for (const { id, ...avatar } of stored?.entries ?? []) if (!avatars.has(id)) avatars.set(id, avatar);
    },
    dispose: slice.dispose,
  };
}
