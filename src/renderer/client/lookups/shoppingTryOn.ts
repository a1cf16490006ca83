import type { TryOnRefusal } from '../../../contracts/coordinator/cardLookups.ts';
import type { TryOnImage } from '../../../contracts/host/tryOnImage.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createCardLookup } from './cardLookup.ts';
import { type ProductKey, productArgsOf } from './productLookups.ts';

const LOOKS_FRESH_MS = 10 * MINUTE_MS;

/** Looks belong to the product, whichever card shows it. */
export interface TryOnKey extends ProductKey {
  productId: string;
}

export interface TryOnState {
  phase: 'idle' | 'loading' | 'ready' | 'generating' | 'deleting';
  images: readonly TryOnImage[];
  /** By the monotonic clock. */
  readAtMs?: number;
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
  clock,
}: Pick<ModuleDeps, 'source' | 'desktop' | 'session' | 'clock'>) {
  const idle: TryOnState = { phase: 'idle', images: [], refusal: null };
  /** The running read of each product's looks. */
  const reads = new Map<string, Promise<void>>();
  const lookup = createCardLookup<TryOnKey, TryOnState>('shoppingTryOn', idle, ({ productId }) => productId);

  async function step(
    key: TryOnKey,
    { phase, making }: Pick<TryOnState, 'phase' | 'making'>,
    work: (images: TryOnState['images']) => Promise<Partial<TryOnState>>,
    refusalOnFailure: TryOnRefusal | null = 'failed',
  ): Promise<void> {
    const before = lookup.stateNow(key);
    if (before.phase !== 'ready' && !(phase === 'loading' && before.phase === 'idle')) return;
    await lookup.run(key, {
      pending: { ...before, phase, refusal: null, ...(making && { making }) },
      failed: { ...before, refusal: refusalOnFailure },
      ask: async () => ({ ...before, phase: 'ready', refusal: null, ...(await work(before.images)) }),
    });
  }

  return {
    ...lookup.store,
    reset() {
      reads.clear();
      lookup.store.reset();
    },
    /**
     * Joins a read that is under way, and reads again after a while, since the pictures move to new addresses. The user
     * is told of a failure only if they want a new look.
     */
    load(key: TryOnKey, { isForNewLook = false } = {}): Promise<void> {
      const { productId } = key;
      const begun = reads.get(productId);
      if (begun) return begun;
      const { phase, readAtMs = 0 } = lookup.stateNow(key);
      const nowMs = clock.monotonicNow();
      if (phase !== 'idle' && nowMs < readAtMs + LOOKS_FRESH_MS) return Promise.resolve();
      const read = step(
        key,
        { phase: 'loading' },
        async () => ({ images: await desktop.listOrvoBotTryOnImages({ productId }), readAtMs: nowMs }),
        isForNewLook ? 'failed' : null,
      ).finally(() => {
        if (reads.get(productId) === read) reads.delete(productId);
      });
      reads.set(productId, read);
      return read;
    },
    generate: (key: TryOnKey, look: LookRequest) =>
      step(key, { phase: 'generating', making: look }, async (images) => {
        const answer = await source.generateTryOnImage({ ...productArgsOf(key), ...look });
        return answer.status === 'generated'
          ? { images: [...images, answer.image] }
          : { refusal: answer.status };
      }),
    async remove(key: TryOnKey, id: string) {
      await reads.get(key.productId);
      await step(key, { phase: 'deleting' }, async (images) => {
        const accountSlot = session.accountSlot.get();
        if (accountSlot === null) return { refusal: 'unavailable' };
        await desktop.deleteOrvoBotTryOnImage({ productId: key.productId, id, accountSlot });
        return { images: images.filter((image) => image.id !== id) };
      });
    },
  };
}
