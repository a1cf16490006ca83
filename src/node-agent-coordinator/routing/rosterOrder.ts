import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { rosterReplicaKey } from '../../contracts/coordinator/gatewayWire.ts';

/** "gap": something that came before this event was missed. */
export type RosterVerdict = 'accepted' | 'refused' | 'gap';

interface Place {
  epoch: string;
  sequence: number;
}

/** Tells which roster events continue what is known. */
export class RosterOrder {
  #last: Place | null = null;

  /** A new stream may come from a gateway that was started again, and counts anew. */
  begin(): void {
    this.#last = null;
  }

  checkSnapshot(event: unknown): RosterVerdict {
    if (!isUnknownRecord(event) || !Array.isArray(event.agents)) return 'refused';
    if (event.ordered === undefined) {
      this.#last = null;
      return 'accepted';
    }
    const place = placeOf(event.ordered);
    if (!place || !isCompleteRoster(event)) return 'refused';
    if (this.#last && (place.epoch !== this.#last.epoch || place.sequence < this.#last.sequence))
      return 'refused';
    this.#last = place;
    return 'accepted';
  }

  checkUpsert(event: unknown): RosterVerdict {
    if (!isUnknownRecord(event)) return 'refused';
    if (event.ordered === undefined) return 'accepted';
    const place = placeOf(event.ordered);
    const last = this.#last;
    if (!place || !last || place.epoch !== last.epoch || place.sequence <= last.sequence) return 'refused';
    this.#last = place;
    return place.sequence === last.sequence + 1 ? 'accepted' : 'gap';
  }
}

export const isCompleteRoster = ({ coverage }: Record<string, unknown>): boolean =>
  coverage === undefined || (isUnknownRecord(coverage) && coverage.kind === 'complete-roster');

function placeOf(ordered: unknown): Place | undefined {
  if (!isUnknownRecord(ordered) || ordered.replicaKey !== rosterReplicaKey) return undefined;
  const { epoch, sequence } = ordered;
  const isNumber = Number.isSafeInteger(sequence) && (sequence as number) >= 0;
  return typeof epoch === 'string' && isNumber ? { epoch, sequence: sequence as number } : undefined;
}
