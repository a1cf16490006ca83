import { useState } from 'react';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { PersonAvatar } from '../../avatars/PersonAvatar.tsx';
import { avatarPx } from '../../platform/app-kit/avatar/sizes.ts';
import './workingLine.css';
import { NO_SEATS, type ReaderSeat, reconcileReaderSeats } from './seatList.ts';

const SEAT_PX = avatarPx('sm');
const STEP_PX = 14;
const STAGGER_MS = 60;

export function useReaderSeats(readers: readonly NamedBot[]) {
  const [seats, setSeats] = useState(NO_SEATS);
  const slots = reconcileReaderSeats(seats, readers);
  if (slots !== seats) setSeats(slots);
  const onDeparted = (id: string) => setSeats((known) => known.filter(({ member }) => member.id !== id));
  return { slots, onDeparted };
}

export interface ReaderSeatsProps {
  slots: readonly ReaderSeat[];
  isEmphasized: boolean;
  onDeparted(memberId: string): void;
}

const countReading = (seats: readonly ReaderSeat[]) => seats.filter(({ isDeparting }) => !isDeparting).length;

export function ReaderSeats({ slots, isEmphasized, onDeparted }: ReaderSeatsProps) {
  if (slots.length === 0) return null;
  const count = countReading(slots);
  return (
    <span
      className="tamb-reader-seats"
      style={{ width: count && SEAT_PX + (count - 1) * STEP_PX, height: SEAT_PX }}
      data-reading-count={count}
      data-emphasized={isEmphasized || undefined}
      aria-hidden
    >
      {slots.map(({ member: { id, name }, isDeparting, enterRank }, index) => (
        <span
          key={id}
          style={{
            insetInlineStart: countReading(slots.slice(0, index)) * STEP_PX,
            zIndex: slots.length - index,
          }}
          data-reader-seat={id}
          data-departing={isDeparting || undefined}
        >
          <span
            style={{ animationDelay: `${isDeparting ? 0 : enterRank * STAGGER_MS}ms` }}
            onAnimationEnd={({ target, currentTarget }) =>
              isDeparting && target === currentTarget && onDeparted(id)
            }
          >
            <PersonAvatar id={id} personName={name} size="sm" />
          </span>
        </span>
      ))}
    </span>
  );
}
