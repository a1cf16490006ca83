import { viewOf } from '../../../foundation/resources/viewOf.ts';
import type { Client } from '../../client/client.ts';
import { createReadOverrides } from '../../client/reads/readOverrides.ts';
import { ReadStatus } from '../../client/reads/ReadStatus.tsx';
import { createRereading } from '../../client/reads/rereading.ts';

/** What the window gives to every read in it. */
export function createWindowReads({ clock, connection, boxHostPhase }: Client) {
  const isOnline = viewOf(connection.snapshots, (snapshot) => snapshot.isOnline);
  const isBoxParked = viewOf(boxHostPhase.snapshots, (phase) => phase === 'asleep');
  return {
    readStatus: ReadStatus,
    overrides: createReadOverrides(),
    rereading: createRereading({ clock, isOnline, isBoxParked }),
    isBoxParked,
  };
}
