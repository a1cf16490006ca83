import type { TryOnRefusal } from '../../../contracts/coordinator/cardLookups.ts';
import type { TryOnImage } from '../../../contracts/host/tryOnImage.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createCardLookup } from './cardLookup.ts';
import { type ProductKey, productArgsOf } from './productLookups.ts';

/** Looks belong to the product, whichever card shows it. */
export interface TryOnKey extends ProductKey {
  productId: string;
}

export interface TryOnState {
  phase: 'idle' | 'loading' | 'ready' | 'generating' | 'deleting';
  images: readonly TryOnImage[];
  /** What is being made. */
  making?: LookRequest;
  /** Why the last step came to nothing. */
  refusal: TryOnRefusal | null;
}

export interface LookRequest {
  variantOptions: Record<string, string>;
  /** The look that the instruction changes, if there is one. */
  fromTryOnImageId?: string;
  instruction?: string;
}

/** The pictures of the user wearing a product. One step at a time for each product. */
export function createShoppingTryOnStore({
  source,
  desktop,
  session,
}: Pick<ModuleDeps, 'source' | 'desktop' | 'session'>) {
  const idle: TryOnState = { phase: 'idle', images: [], refusal: null };
  const lookup = createCardLookup<TryOnKey, TryOnState>('shoppingTryOn', idle, ({ productId }) => productId);

  async function step(
    key: TryOnKey,
    { phase, making }: Pick<TryOnState, 'phase' | 'making'>,
    work: (images: TryOnState['images']) => Promise<Partial<TryOnState>>,
    refusalOnFailure: TryOnRefusal | null = 'failed',
  ): Promise<void> {
    const before = lookup.stateNow(key);
    if (before.phase !== (phase === 'loading' ? 'idle' : 'ready')) return;
    await lookup.run(key, {
      pending: { ...before, phase, refusal: null, ...(making && { making }) },
      failed: { ...before, refusal: refusalOnFailure },
      ask: async () => ({ ...before, phase: 'ready', refusal: null, ...(await work(before.images)) }),
    });
  }

  return {
    ...lookup.store,
    /** Unless the user wants a look, a failure is nothing to them. */
    load: (key: TryOnKey, { isForNewLook = false } = {}) =>
      step(
        key,
        { phase: 'loading' },
        async () => ({ images: await desktop.listOrvoBotTryOnImages({ productId: key.productId }) }),
        isForNewLook ? 'failed' : null,
      ),
    generate: (key: TryOnKey, look: LookRequest) =>
      step(key, { phase: 'generating', making: look }, async (images) => {
        const answer = await source.generateTryOnImage({ ...productArgsOf(key), ...look });
        return answer.status === 'generated'
          ? { images: [...images, answer.image] }
          : { refusal: answer.status };
      }),
    remove: (key: TryOnKey, id: string) =>
      step(key, { phase: 'deleting' }, async (images) => {
        const accountSlot = session.accountSlot.get();
        if (accountSlot === null) return { refusal: 'unavailable' };
        await desktop.deleteOrvoBotTryOnImage({ productId: key.productId, id, accountSlot });
        return { images: images.filter((image) => image.id !== id) };
      }),
  };
}
