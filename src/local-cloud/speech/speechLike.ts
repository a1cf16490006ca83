import type { Sound } from './wavFile.ts';

const MS_PER_CHARACTER = 60;
const SYLLABLE_MS = 190;
const HARMONICS = 12;

/**
 * Sounds like somebody speaking behind a wall: harmonics of a gliding voice, opened and closed like syllables. Noise
 * suppression would fade out a plain tone, but lets this through.
 */
export function speechLike(
  text: string,
  { sampleRate, speed = 1 }: { sampleRate: number; speed?: number },
): Sound {
  const durationMs = (Math.max(4, text.length) * MS_PER_CHARACTER) / speed;
  const samples = new Int16Array(Math.round((durationMs * sampleRate) / 1000));
  let phase = 0;
  for (let i = 0; i < samples.length; i++) {
    const ms = (i * 1000) / sampleRate;
    const syllable = (ms / SYLLABLE_MS) % 1;
    const character = text.charCodeAt(Math.floor((ms * speed) / MS_PER_CHARACTER)) || 32;
    // Spaces are pauses, and each syllable has a vowel of its own.
    const openness = character === 32 ? 0 : Math.sin(Math.PI * syllable) ** 0.7;
    const vowel = 2 + (character % 5);
    phase += (2 * Math.PI * (130 + 35 * Math.sin(ms / 450) - 12 * syllable)) / sampleRate;
    let value = 0;
    for (let n = 1; n <= HARMONICS; n++) value += Math.sin(n * phase) / (1 + Math.abs(n - vowel));
    samples[i] = 5500 * openness * value;
  }
  return { samples, sampleRate };
}
