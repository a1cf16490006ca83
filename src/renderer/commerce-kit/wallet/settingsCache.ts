import type { Clock } from '../../../foundation/clock.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { AutoTopUpCents, MivrenSettings, MivrenSettingsPort } from '../../client/credits/prepaid.ts';

const MIVREN_SETTINGS_READ_CACHE_MS = 30_000;
const MIVREN_SETTINGS_LIMIT_PIN_MS = 60_000;
const JOIN_MS = 30_000;

/** Not read yet, null for an account without settings, or what they are. */
export type KnownSettings = MivrenSettings | null | undefined;

/** Reads the settings seldom, and shows a limit that was just written while the backend still gives the old one. */
export interface SettingsCache {
  read(): Promise<KnownSettings>;
  /** What is known without asking. */
  last(): KnownSettings;
  noteLimitSaved(limitCents: number | null): void;
  noteRuleSaved(rule: AutoTopUpCents | null): void;
  /** The next read asks. */
  expire(): void;
  /** Something may have been saved, and nobody knows what. */
  forget(): void;
}

export function createSettingsCache(
  port: Pick<MivrenSettingsPort, 'readSettings'>,
  clock: Clock,
): SettingsCache {
  let cached: { settings: MivrenSettings | null; untilMs: number } | null = null;
  let inFlight: { startedMs: number; answer: Promise<MivrenSettings | null> } | null = null;
  let pin: { limitCents: number | null; untilMs: number } | null = null;
  let last: KnownSettings;

  const withLimit = (settings: MivrenSettings, limitCents: number | null): MivrenSettings =>
    withoutAbsent({ ...settings, limitCents: limitCents ?? undefined });
  const start = () => {
    const flight = { startedMs: clock.now(), answer: Promise.resolve<MivrenSettings | null>(null) };
    const run = async () => {
      try {
        const read = await port.readSettings();
        const nowMs = clock.now();
        const held = pin && nowMs < pin.untilMs ? pin : null;
        const settings = read && held ? withLimit(read, held.limitCents) : read;
        if (inFlight === flight) {
          const untilMs = nowMs + MIVREN_SETTINGS_READ_CACHE_MS;
          cached = { settings, untilMs: held ? Math.min(untilMs, held.untilMs) : untilMs };
          last = settings;
        }
        return settings;
      } finally {
        if (inFlight === flight) inFlight = null;
      }
    };
    inFlight = flight;
    flight.answer = run();
    return flight.answer;
  };
  const dropRead = () => {
    cached = null;
    // It may still answer its caller with how things were.
    inFlight = null;
  };
  const noteSaved = (change: (known: MivrenSettings) => MivrenSettings) => {
    dropRead();
    if (last !== null) last = change(last ?? {});
  };

  return {
    async read() {
      const nowMs = clock.now();
      if (cached && nowMs < cached.untilMs) return cached.settings;
      return inFlight && nowMs - inFlight.startedMs < JOIN_MS ? inFlight.answer : start();
    },
    last: () => last,
    noteLimitSaved(limitCents) {
      pin = { limitCents, untilMs: clock.now() + MIVREN_SETTINGS_LIMIT_PIN_MS };
      noteSaved((known) => withLimit(known, limitCents));
    },
    noteRuleSaved(rule) {
      noteSaved((known) => withoutAbsent({ ...known, autoTopUp: rule ?? undefined }));
    },
    expire: dropRead,
    forget() {
      pin = null;
      last = undefined;
      dropRead();
    },
  };
}
