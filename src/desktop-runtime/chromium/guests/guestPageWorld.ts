import { openDoor } from '../bridge/worldDoor.ts';
import type { GuestSetup } from './guestMessages.ts';

/** Runs in the guest's own world, after the host's script there has made its offer, and before any of the guest's. */
declare const guestSetup: GuestSetup;
declare const offered: Record<string, (...args: unknown[]) => unknown>;

openDoor(guestSetup.door, 'page').lend((name: string, args: unknown[]) => offered[name]?.(...args));
