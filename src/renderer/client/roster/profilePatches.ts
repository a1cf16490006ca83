import type { Clock } from '../../../foundation/clock.ts';
import { type AgentRow, changeRow, fieldsOf } from './agentRow.ts';

export const IDENTITY_FIELDS = ['name', 'description', 'title', 'avatarShape', 'avatarColor'] as const;

export type IdentityFields = { [Field in (typeof IDENTITY_FIELDS)[number]]?: string };

export interface ProfileFields extends IdentityFields {
  /** Null takes the picture away. */
  avatarDataUrl?: string | null;
}

export interface ProfilePatch {
  /** The fields that it changes, and their values. */
  readonly pin: ProfileFields;
  readonly namedBy: 'user' | 'app';
  /** `held`: it waits to be sent again. `confirmed`: it was taken, but the row doesn't show it yet. */
  state: { kind: 'in-flight' | 'held' } | { kind: 'confirmed'; atMs: number };
}

export type PatchVerdict = 'confirm' | 'hold' | 'rollback';

interface ProfileOverride {
  /** The Bot before the first of the patches. */
  baseline: AgentRow;
  patches: readonly ProfilePatch[];
}

/** The edits of profiles that show on the rows before their sources do. */
export interface ProfileOverrides {
  /** A new list whenever a patch comes or goes. */
  patchesOf(id: string): readonly ProfilePatch[] | undefined;
  /** `listed`: the row as the sources have it now. */
  add(listed: AgentRow, pin: ProfileFields, namedBy: ProfilePatch['namedBy']): ProfilePatch;
  settle(id: string, patches: readonly ProfilePatch[], verdict: PatchVerdict): void;
  /** Lets go of the patches that the row shows by now, and of those that another write has overtaken. */
  reconcile(listed: AgentRow): void;
  idsWithHeldPatches(): string[];
}

/** A source that took an edit and still shows the old value after this long has kept that on purpose. */
const CONFIRMED_PATCH_MS = 30_000;

export function applyProfilePatch(row: AgentRow, { pin, namedBy }: Omit<ProfilePatch, 'state'>): AgentRow {
  return changeRow(row, {
    ...pin,
    ...(pin.name !== undefined && pin.name !== row.name && { namedBy }),
    ...(pin.avatarDataUrl !== undefined && { avatarPhoto: null, avatarVersion: null }),
  });
}

/** The identity fields of the profile that differ from the row. */
export const changedFieldsOf = (profile: ProfileFields, row: IdentityFields): IdentityFields =>
  fieldsOf(
    profile,
    IDENTITY_FIELDS.filter((field) => profile[field] !== row[field]),
  );

/** A source names a picture in its own way. */
const avatarPictureOf = (row: AgentRow) => row.avatarVersion ?? row.avatarDataUrl ?? row.avatarPhoto ?? null;

/** Whether the row is, in the field, as expected. */
const shows = (row: AgentRow, field: keyof ProfileFields, expected: AgentRow) =>
  field === 'avatarDataUrl'
    ? avatarPictureOf(row) === avatarPictureOf(expected) ||
      (row.avatarDataUrl !== null && row.avatarDataUrl === expected.avatarDataUrl)
    : row[field] === expected[field];

const pinnedFields = ({ pin }: ProfilePatch) =>
  ([...IDENTITY_FIELDS, 'avatarDataUrl'] as const).filter((field) => pin[field] !== undefined);

function pendingPatches({ baseline, patches }: ProfileOverride, row: AgentRow): ProfilePatch[] {
  const earlier = [baseline];
  let expected = baseline;
  let pending: ProfilePatch[] = [];
  for (const patch of patches) {
    const fields = pinnedFields(patch);
    expected = applyProfilePatch(expected, patch);
    const states = [...earlier, expected];
    if (fields.every((field) => shows(row, field, expected)))
      pending = pending.filter((before) => !pinnedFields(before).every((field) => fields.includes(field)));
    else if (fields.every((field) => states.some((state) => shows(row, field, state)))) pending.push(patch);
    earlier.push(expected);
  }
  return pending;
}

export function createProfileOverrides(clock: Clock): ProfileOverrides {
  const overrides = new Map<string, ProfileOverride>();
  const put = (id: string, override: ProfileOverride) => {
    if (override.patches.length === 0) overrides.delete(id);
    else overrides.set(id, override);
  };

  return {
    patchesOf: (id) => overrides.get(id)?.patches,
    add(listed, pin, namedBy) {
      const patch: ProfilePatch = { pin, namedBy, state: { kind: 'in-flight' } };
      const { baseline = listed, patches = [] } = overrides.get(listed.id) ?? {};
      overrides.set(listed.id, { baseline, patches: [...patches, patch] });
      return patch;
    },
    settle(id, settled, verdict) {
      const override = overrides.get(id);
      if (!override) return;
      if (verdict === 'rollback')
        return put(id, {
          ...override,
          patches: override.patches.filter((patch) => !settled.includes(patch)),
        });
      for (const patch of settled)
        patch.state =
          verdict === 'hold' ? { kind: 'held' } : { kind: 'confirmed', atMs: clock.monotonicNow() };
    },
    reconcile(listed) {
      const override = overrides.get(listed.id);
      if (!override) return;
      const isExpired = ({ state }: ProfilePatch) =>
        state.kind === 'confirmed' && clock.monotonicNow() - state.atMs > CONFIRMED_PATCH_MS;
      const patches = pendingPatches(override, listed).filter((patch) => !isExpired(patch));
      // What is left builds on the row as it is now.
      if (patches.length < override.patches.length) put(listed.id, { baseline: listed, patches });
    },
    idsWithHeldPatches: () =>
      [...overrides].flatMap(([id, { patches }]) =>
        patches.some(({ state }) => state.kind === 'held') ? id : [],
      ),
  };
}
