import { randomUUID } from 'node:crypto';

/** Tells this start of the app from all others, and says nothing of computer or user. */
export const launchId = randomUUID();
