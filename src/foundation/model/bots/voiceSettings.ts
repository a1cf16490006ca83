import { clamp } from '../../clamp.ts';
import { withoutAbsent } from '../../withoutAbsent.ts';

/** The backend knows which voice that is. */
const DEFAULT_VOICE_ID = '';
export const DEFAULT_VOICE_SPEED = 1;
/** The voice follows the language of its text. */
export const DEFAULT_VOICE_LANGUAGE = 'auto';

const SLOWEST = 0.5;
const FASTEST = 2;

export const VOICE_LANGUAGES: readonly { id: string }[] =
  'ar de en es-ES es-MX fr hi id it ja ko nl pl pt-BR pt-PT ru sv tr uk vi zh-CN'
    .split(' ')
    .map((id) => ({ id }));

/** Rounds to hundredths, since the wire's floats turn 1.1 into 1.10000002. */
export const normalizeVoiceSpeed = (speed: number): number =>
  Number.isFinite(speed) ? Math.round(clamp(speed, SLOWEST, FASTEST) * 100) / 100 : DEFAULT_VOICE_SPEED;

/** The listed language that a tag means, as the list spells it. A tag that could mean several of them means none. */
export function normalizeVoiceLanguage(value: unknown): string {
  const tag = typeof value === 'string' ? value.trim().toLowerCase() : '';
  const exact = VOICE_LANGUAGES.find(({ id }) => id.toLowerCase() === tag);
  if (exact) return exact.id;
  const [related, rival] = VOICE_LANGUAGES.filter(
    ({ id }) => languageOf(id.toLowerCase()) === languageOf(tag),
  );
  return related && !rival ? related.id : DEFAULT_VOICE_LANGUAGE;
}

const languageOf = (tag: string) => tag.split('-', 1)[0];

/** As a Bot's record holds them. What is absent isn't set; a null voice is the default one, chosen on purpose. */
export interface VoiceSettings {
  /** Null is the default voice, chosen on purpose. */
  voiceId?: string | null;
  voiceSpeed?: number;
  voiceLanguage?: string;
}

export interface WireVoiceSettings extends VoiceSettings {
  voiceId?: string;
}

type Given = { [Field in keyof VoiceSettings]?: VoiceSettings[Field] | undefined };

/** Null is not set. */
export interface StoredVoiceSettings {
  voiceId: string | null;
  voiceSpeed: number | null;
  voiceLanguage: string | null;
}

const normalized = ({ voiceSpeed, voiceLanguage }: Given) =>
  withoutAbsent({
    voiceSpeed: voiceSpeed === undefined ? undefined : normalizeVoiceSpeed(voiceSpeed),
    voiceLanguage: voiceLanguage === undefined ? undefined : normalizeVoiceLanguage(voiceLanguage),
  });

const storedVoiceId = (voiceId: string | null) => (voiceId === null ? undefined : voiceId || null);
const wireVoiceId = (voiceId: Given['voiceId']) => (voiceId === undefined ? undefined : voiceId || null);

const wireFromDb = ({ voiceId, voiceSpeed, voiceLanguage }: Given): WireVoiceSettings =>
  withoutAbsent({ voiceId: voiceId === null ? DEFAULT_VOICE_ID : voiceId, voiceSpeed, voiceLanguage });

/** Converts between the stored form, the backend's and that of a Bot's record. */
export const VoiceSettingsColumns = {
  CREATE_COLUMNS: {
    voiceId: DEFAULT_VOICE_ID,
    voiceSpeed: DEFAULT_VOICE_SPEED,
    voiceLanguage: DEFAULT_VOICE_LANGUAGE,
  } satisfies StoredVoiceSettings,
  storedVoiceId,
  wireVoiceId,
  wireFromDb,
  dbFromStored: ({ voiceId, voiceSpeed, voiceLanguage }: StoredVoiceSettings): VoiceSettings => ({
    ...withoutAbsent({ voiceId: storedVoiceId(voiceId) }),
    ...normalized({ voiceSpeed: voiceSpeed ?? undefined, voiceLanguage: voiceLanguage ?? undefined }),
  }),
  dbFromWire: (wire: Given): VoiceSettings => ({
    ...withoutAbsent({ voiceId: wireVoiceId(wire.voiceId) }),
    ...normalized(wire),
  }),
  planWrite: (change: Given): WireVoiceSettings =>
    wireFromDb({ voiceId: change.voiceId, ...normalized(change) }),
  writeIsEmpty: ({ voiceId, voiceSpeed, voiceLanguage }: WireVoiceSettings): boolean =>
    voiceId === undefined && voiceSpeed === undefined && voiceLanguage === undefined,
};
