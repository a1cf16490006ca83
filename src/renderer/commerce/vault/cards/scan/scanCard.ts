import type { CardImageVerdict, CardPhoto, CardPhotoRead } from '../../../../../contracts/host/cardPhotos.ts';
import { type Clock, delayWith } from '../../../../../foundation/clock.ts';
import type { CardFields } from '../../../forms/card-photos/cardPhotoFields.ts';

/** What the camera sees, small and in grey: enough to tell whether it is dark, or moves. */
export type Glance = Uint8Array;

export type ScanPhase = 'aim' | 'dark' | 'reading' | 'flip';
export type ScanFailure = 'dark' | 'unreadable' | 'failed' | 'refused';
export type ScanResult =
  { kind: 'read'; values: CardFields; photos: CardPhoto[] } | { kind: 'failed'; reason: ScanFailure };

export interface ScanDeps {
  clock: Clock;
  /** Photos of the card's other side, which are read together with the new one. */
  earlierPhotos: readonly CardPhoto[];
  /** Null while the camera has no picture. */
  glance(): Glance | null;
  capture(): Promise<CardPhoto | null>;
  /** Checks whether there is a card at all. Only set where that costs little. */
  screen?(photo: CardPhoto): Promise<CardImageVerdict['outcome']>;
  read(photos: CardPhoto[]): Promise<CardFields | Exclude<CardPhotoRead['outcome'], 'read'>>;
  onPhase(phase: ScanPhase): void;
}

const GLANCE_EVERY_MS = 200;
const AFTER_READ_MS = 1_500;
const MOST_READS = 5;
const LONGEST_MS = 60_000;
const DARK_LEVEL = 40;
/** Mean difference between two glances, out of 255. A hand that holds still stays below it. */
const STILL_DIFFERENCE = 6;
const STILL_GLANCES = 2;

/** Reads the card once it is held still. Each read may cost money, so it makes few. */
export async function scanCard(deps: ScanDeps, signal: AbortSignal): Promise<ScanResult | undefined> {
  const { clock, onPhase } = deps;
  const startedAt = clock.monotonicNow();
  let last: Glance | null = null;
  let [still, dark, seen, reads] = [0, 0, 0, 0];
  onPhase('aim');
  while (clock.monotonicNow() - startedAt < LONGEST_MS) {
    await delayWith(clock, GLANCE_EVERY_MS);
    if (signal.aborted) return undefined;
    const glance = deps.glance();
    if (!glance) continue;
    seen++;
    if (mean(glance) < DARK_LEVEL) {
      dark++;
      still = 0;
      onPhase('dark');
      continue;
    }
    still = last && differenceOf(last, glance) < STILL_DIFFERENCE ? still + 1 : 0;
    last = glance;
    onPhase(reads > 1 ? 'flip' : 'aim');
    if (still < STILL_GLANCES) continue;

    const photo = await deps.capture();
    const verdict = photo && (await deps.screen?.(photo));
    if (signal.aborted) return undefined;
    if (!photo || verdict === 'not_card') continue;
    onPhase('reading');
    const photos = [...deps.earlierPhotos, photo];
    const found = await deps.read(photos);
    if (signal.aborted) return undefined;
    if (typeof found === 'object') return { kind: 'read', values: found, photos };
    if (found === 'refused') return { kind: 'failed', reason: 'refused' };
    if (found === 'unavailable' || found === 'rate_limited') return { kind: 'failed', reason: 'failed' };
    if (++reads === MOST_READS) break;
    still = 0;
    onPhase(reads > 1 ? 'flip' : 'aim');
    await delayWith(clock, AFTER_READ_MS);
  }
  return { kind: 'failed', reason: dark * 2 > seen ? 'dark' : 'unreadable' };
}

const mean = (glance: Glance) => glance.reduce((sum, level) => sum + level, 0) / glance.length;

const differenceOf = (before: Glance, after: Glance) =>
  after.reduce((sum, level, place) => sum + Math.abs(level - (before[place] ?? 0)), 0) / after.length;
