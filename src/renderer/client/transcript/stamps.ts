export interface Anchor {
  epoch: string;
  sequence: number;
}

/** `repeated`: of the present epoch, but no further than what was heard. `stale`: of an epoch that is over. */
export type StampVerdict = 'new' | 'repeated' | 'stale';

/** Epochs have no order of their own, so this remembers which ones a thread has left behind. */
export interface StampLedger {
  /** The newest stamp that the stream or a read brought. */
  readonly observedAnchor: Anchor | null;
  acceptStamp(stamp: Anchor): StampVerdict;
  /** For a read that nothing overtook: its epoch is the present one, even if the source went back to it. */
  acceptRead(stamp: Anchor): void;
  closeEpoch(epoch: string): void;
}

const REMEMBERED_EPOCHS = 32;

export function createStampLedger(): StampLedger {
  const epochs = new Map<string, 'anchored' | 'closed'>();
  let anchor: Anchor | null = null;

  const remember = (epoch: string, state: 'anchored' | 'closed') => {
    epochs.delete(epoch);
    epochs.set(epoch, state);
    const [oldest] = epochs.keys();
    if (epochs.size > REMEMBERED_EPOCHS && oldest !== undefined) epochs.delete(oldest);
  };
  const isOver = (epoch: string, present: string) =>
    epochs.get(epoch) === 'closed' || (epochs.has(epoch) && epochs.get(present) !== 'closed');

  const acceptStamp = ({ epoch, sequence }: Anchor): StampVerdict => {
    if (anchor?.epoch === epoch) {
      if (sequence <= anchor.sequence) return 'repeated';
    } else {
      if (anchor && isOver(epoch, anchor.epoch)) return 'stale';
      remember(epoch, 'anchored');
    }
    anchor = { epoch, sequence };
    return 'new';
  };

  return {
    get observedAnchor() {
      return anchor;
    },
    acceptStamp,
    acceptRead(stamp) {
      if (anchor && anchor.epoch !== stamp.epoch) {
        remember(anchor.epoch, 'closed');
        anchor = null;
      }
      acceptStamp(stamp);
    },
    closeEpoch: (epoch) => remember(epoch, 'closed'),
  };
}
