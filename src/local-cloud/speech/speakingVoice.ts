import { spawn } from 'node:child_process';
import { speechLike } from './speechLike.ts';
import { type Sound, soundOf } from './wavFile.ts';

export interface Speaking {
  sampleRate: number;
  /** 1 when left out. */
  speed?: number | undefined;
  /** Any text; the same one always sounds the same. */
  voiceId?: string | undefined;
  /** "auto" speaks as in English. */
  language?: string | undefined;
}

const WORDS_A_MINUTE = 170;
const LONGEST_WAIT_MS = 10_000;
const VARIANTS = ['f2', 'm3', 'f4', 'm1', 'f3', 'm7'];
/** Languages for which the program has another name. */
const PROGRAM_LANGUAGES: Readonly<Record<string, string>> = {
  'es-es': 'es',
  'es-mx': 'es-419',
  'pt-pt': 'pt',
  'zh-cn': 'cmn',
};

let isInstalled = true;

/** Speaks with `espeak-ng` where that is installed, and otherwise makes a sound like speech. */
export async function speakAloud(text: string, how: Speaking): Promise<Sound> {
  const spoken = isInstalled && text.trim() !== '' ? await runProgram(text, how).catch(() => null) : null;
  return spoken ? resample(spoken, how.sampleRate) : speechLike(text, { ...how, speed: how.speed ?? 1 });
}

async function runProgram(text: string, { speed = 1, voiceId = '', language = 'auto' }: Speaking) {
  const tag = language.toLowerCase();
  const spokenLanguage = tag === 'auto' ? 'en' : (PROGRAM_LANGUAGES[tag] ?? tag);
  const variant = VARIANTS[Buffer.from(voiceId).reduce((sum, byte) => sum + byte, 0) % VARIANTS.length];
  const program = spawn(
    'espeak-ng',
    [
      '--stdin',
      '--stdout',
      '-v',
      `${spokenLanguage}+${variant}`,
      '-s',
      `${Math.round(WORDS_A_MINUTE * speed)}`,
    ],
    { stdio: ['pipe', 'pipe', 'ignore'], timeout: LONGEST_WAIT_MS },
  );
  program.stdin.on('error', () => {});
  program.stdin.end(text);
  const ended = Promise.withResolvers<void>();
  program.once('error', (error: NodeJS.ErrnoException) => {
    isInstalled &&= error.code !== 'ENOENT';
    ended.reject(error);
  });
  program.once('close', (code) =>
    code === 0 ? ended.resolve() : ended.reject(new Error(`It ended with ${code}.`)),
  );
  const [pieces] = await Promise.all([Array.fromAsync<Buffer>(program.stdout), ended.promise]);
  return soundOf(Buffer.concat(pieces));
}

function resample({ samples, sampleRate }: Sound, wanted: number): Sound {
  if (sampleRate === wanted) return { samples, sampleRate };
  const step = sampleRate / wanted;
  const resampled = Int16Array.from({ length: Math.floor(samples.length / step) }, (_, index) => {
    const at = Math.floor(index * step);
    const share = index * step - at;
    return (samples[at] ?? 0) * (1 - share) + (samples[at + 1] ?? 0) * share;
  });
  return { samples: resampled, sampleRate: wanted };
}
