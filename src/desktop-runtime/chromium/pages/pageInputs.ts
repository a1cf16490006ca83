import type { KeyInput } from '../../contract/pages.ts';

export const INPUT_CHANNEL = 'tamb-input';
export const KEY_CHANNEL = 'tamb-judge-key';

/** Only these can be kept from a page: it waits for the answer, which nobody wants while typing. */
export const isChord = ({ phase, key, control, meta, alt }: KeyInput): boolean =>
  phase === 'down' && !modifiers.includes(key) && (control || meta || alt || /^F\d+$/.test(key));

const modifiers = ['Control', 'Meta', 'Alt', 'Shift'];
