import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { dateIn, FARES } from './flights/timetable.ts';
import type { OrderDraft } from './orders/buyer.ts';
import type { Scene } from './showcase.ts';

const pounds = (amount: number) => ({ amount, currency: 'GBP' });

export function flightOrderIn({ nowMs, picture }: Scene): OrderDraft {
  const [out, back] = [dateIn(21, nowMs), dateIn(28, nowMs)];
  return {
    merchant: {
      name: 'Heron Air',
      url: 'https://heron-air.example.test/book',
      logoUrl: picture('logo', 'Heron Air blue'),
    },
    fare: FARES.standard,
    priceExpiresAtMs: nowMs + 20 * MINUTE_MS,
    items: [{ title: 'Standard fare', amount: pounds(102) }],
    charges: [{ kind: 'tax', label: 'Taxes', amount: pounds(26) }],
    total: pounds(128),
    flights: [
      {
        flightNumber: 'ZZ 412',
        origin: 'BRS',
        destination: 'OPO',
        departsAt: `${out}T07:15`,
        arrivesAt: `${out}T09:35`,
        durationMinutes: 140,
      },
      {
        flightNumber: 'ZZ 419',
        origin: 'OPO',
        destination: 'BRS',
        departsAt: `${back}T22:20`,
        arrivesAt: `${dateIn(29, nowMs)}T00:35`,
        durationMinutes: 135,
      },
    ],
  };
}

export const stayOrderIn = ({ nowMs, picture }: Scene): OrderDraft => ({
  merchant: {
    name: 'Casa do Largo',
    url: 'https://casa-do-largo.example.test',
    logoUrl: picture('logo', 'Casa do Largo'),
  },
  items: [],
  charges: [],
  total: pounds(240),
  stay: {
    hotel: {
      name: 'Casa do Largo',
      photo: picture('hotel', 'Casa do Largo'),
      address: 'Largo de São Domingos 12, Porto',
      checkInAfter: '15:00',
      checkOutBefore: '11:00',
    },
    stay: {
      checkInDate: dateIn(21, nowMs),
      checkOutDate: dateIn(23, nowMs),
      rooms: 1,
      adults: 2,
      childAges: [],
    },
    roomName: 'Double room',
    beds: [],
    board: 'breakfast',
    cancellation: {
      refunds: [
        { beforeMs: Date.parse(`${dateIn(19, nowMs)}T18:00Z`), refund: { minor: 24_000, currency: 'GBP' } },
      ],
    },
    dueAtProperty: { minor: 800, currency: 'EUR' },
    source: { provider: 'agency' },
  },
});
