import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import { createCell } from '../../../foundation/resources/cell.ts';

const CLAIM_PROPERTY = '--tamb-computer-claim';

/** Holds one value, which only the one who put it there can take away. */
function createSlot<Value>() {
  const changes = createListeners();
  let held: Value | null = null;
  const set = (value: Value | null) => {
    held = value;
    changes.tell();
  };
  return {
    read: () => held,
    subscribe: changes.add,
    put(value: Value): Stop {
      set(value);
      return () => {
        if (held === value) set(null);
      };
    },
  };
}

/** One view offers a screen, and another claims it for its frame. */
export function createForeverBoxOfferStore<Offer extends object>() {
  const offered = createSlot<Offer>();
  const claimed = createSlot<Offer & { frame: HTMLElement }>();
  const covers = createCell(0, { name: 'computer-preview-covers' });
  return {
    offer: offered.put,
    readOffer: offered.read,
    subscribeToOffer: offered.subscribe,
    claim(frame: HTMLElement | null, offer: Offer | null): Stop {
      if (!frame || !offer) return () => {};
      frame.style.setProperty(CLAIM_PROPERTY, '1');
      const release = claimed.put({ ...offer, frame });
      return () => {
        release();
        frame.style.removeProperty(CLAIM_PROPERTY);
      };
    },
    readClaim: claimed.read,
    subscribeToClaim: claimed.subscribe,
    coverPreview(): Stop {
      let isReleased = false;
      covers.update((count) => count + 1);
      return () => {
        if (!isReleased) covers.update((count) => count - 1);
        isReleased = true;
      };
    },
    isPreviewCovered: () => covers.get() > 0,
    subscribeToPreviewCover: covers.subscribe,
  };
}
