import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { TryOnRefusal } from '../../../../contracts/coordinator/cardLookups.ts';
import { ownMember } from '../../../../foundation/validate/records.ts';
import { useProductTryOn } from '../../../chat/cards/shopping/lookups.ts';
import { type Look, mergeTryOnLooks } from '../../../chat/cards/shopping/tryOnLooks.ts';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';
import type { LookRequest, TryOnKey } from '../../../client/lookups/shoppingTryOn.ts';
import { useClient } from '../../../client/useClient.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';

export interface TryOn {
  /** The looks of the chosen variant. */
  looks: readonly Look[];
  /** A look is being made: a new one, or the changed form of the one with this id. */
  making: { fromId: string | null } | null;
  /** No more looks can be made. */
  isFull: boolean;
  isBusy: boolean;
  refusal: TryOnRefusal | 'not_removed' | null;
  /** What the user is writing to have a look changed. Null while the prompt is closed. */
  draft: string | null;
  setDraft(draft: string | null): void;
  /** Makes a look, or asks what to change about the one that is shown. */
  press(shown: Look | null): void;
  edit(instruction: string, shown: Look): void;
  remove(look: Look): void;
  needsPhoto: boolean;
  closePhotoDialog(isSaved: boolean): void;
}

const NO_LOOKS = { base: null, looks: new Map<string, readonly Look[]>(), revision: 0 };

/** A look that was made before the product's sizes were looked up counts for every size. */
const isMadeFor = (selection: SelectedOptions, { variantOptions }: Pick<LookRequest, 'variantOptions'>) =>
  Object.entries(variantOptions).every(([name, value]) => ownMember(selection, name) === value);

interface TryOnOptions {
  /** Null for what can't be tried on. */
  productKey: TryOnKey | null;
  selection: SelectedOptions;
  onMade(lookId: string): void;
}

export function useTryOn({ productKey, selection, onMade }: TryOnOptions): TryOn | null {
  const { shoppingTryOn: store, userProfile } = useClient();
  const { state, load } = useProductTryOn(productKey);
  const [draft, setDraft] = useState<string | null>(null);
  const [needsPhoto, setNeedsPhoto] = useState(false);
  const [isStarting, setStarting] = useState(false);
  /** Whether the last refusal was about removing a look. */
  const [isRemoving, setRemoving] = useState(false);
  const onOpen = useEffectEvent(load);
  const productId = productKey?.productId;
  useEffect(() => onOpen(), [productId]);
  const images = state?.images;
  const looks = useMemo(() => {
    const ofThis = (images ?? []).filter((image) => isMadeFor(selection, image));
    return mergeTryOnLooks(NO_LOOKS, { lookKeyOf: () => '' }, ofThis).looks.get('') ?? [];
  }, [images, selection]);
  if (!productKey || !state) return null;
  const stateNow = () => store.stateOf(store.snapshots.get(), productKey);

  /** Returns whether there is a new look. */
  async function make(key: TryOnKey, request: Omit<LookRequest, 'variantOptions'>): Promise<boolean> {
    setRemoving(false);
    // The store makes no look before it has read the earlier ones, which may still be loading or couldn't be read at
    // first.
    if (stateNow().phase === 'loading') await store.load(key);
    if (stateNow().phase === 'idle') await store.load(key, { isForNewLook: true });
    const before = new Set(stateNow().images.map(({ id }) => id));
    await store.generate(key, { variantOptions: { ...selection }, ...request });
    const { images: after, refusal } = stateNow();
    if (refusal === 'no_selfie') setNeedsPhoto(true);
    const made = after.find(({ id }) => !before.has(id));
    if (made) onMade(made.id);
    return made !== undefined;
  }

  async function wear(key: TryOnKey) {
    const profile = await userProfile.readSelfie();
    if (profile.kind === 'read' && !profile.selfie) setNeedsPhoto(true);
    else await make(key, {});
  }

  async function edit(key: TryOnKey, instruction: string, fromTryOnImageId: string) {
    setDraft(null);
    const giveBack = () => setDraft((newer) => newer ?? instruction);
    try {
      if (!(await make(key, { instruction, fromTryOnImageId }))) giveBack();
    } catch (error) {
      giveBack();
      throw error;
    }
  }

  const run = (work: Promise<void>) => reportOutcome('shopping-try-on', work);
  function start(work: Promise<void>) {
    setStarting(true);
    run(work.finally(() => setStarting(false)));
  }
  const { making } = state;
  const isMakingThis = making !== undefined && isMadeFor(selection, making);
  const isFull = state.refusal === 'limit_reached';
  const given = state.refusal === 'no_selfie' ? null : state.refusal;
  const refusal = given && isRemoving ? 'not_removed' : given;
  return {
    looks,
    making: isMakingThis ? { fromId: making.fromTryOnImageId ?? null } : null,
    isFull,
    isBusy: isStarting || state.phase === 'generating' || state.phase === 'deleting',
    refusal,
    draft: looks.length > 0 && !isFull ? draft : null,
    setDraft,
    press(shown) {
      if (shown) return setDraft('');
      setDraft(null);
      start(wear(productKey));
    },
    edit: (instruction, shown) => start(edit(productKey, instruction, shown.id)),
    remove({ id }) {
      setRemoving(true);
      run(store.remove(productKey, id));
    },
    needsPhoto,
    closePhotoDialog(isSaved) {
      setNeedsPhoto(false);
      if (isSaved) start(make(productKey, {}).then(() => {}));
    },
  };
}
