import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';

export interface ReaderSeat {
  member: NamedBot;
  /** The reader has left, and the seat plays its exit. */
  isDeparting: boolean;
  /** Among the seats that came together. */
  enterRank: number;
}

export const NO_SEATS: readonly ReaderSeat[] = [];

/** The same list when nothing changes. */
export function reconcileReaderSeats(
  seats: readonly ReaderSeat[],
  readers: readonly NamedBot[],
): readonly ReaderSeat[] {
  const unseated = new Map(readers.map((reader) => [reader.id, reader]));
  const kept = seats.map((seat) => {
    const member = unseated.get(seat.member.id);
    unseated.delete(seat.member.id);
    if (!member) return seat.isDeparting ? seat : { ...seat, isDeparting: true };
    return seat.isDeparting ? { ...seat, member, isDeparting: false } : seat;
  });
  if (unseated.size === 0 && kept.every((seat, index) => seat === seats[index])) return seats;
  return [
    ...kept,
    ...Array.from(unseated.values(), (member, enterRank) => ({ member, isDeparting: false, enterRank })),
  ];
}
