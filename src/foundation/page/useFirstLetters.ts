import { type KeyboardEvent, useRef } from 'react';
import { countryCodeOf } from '../model/postal/countries.ts';
import { foldText } from '../searchWords.ts';

/** Letters that come later begin another word. */
const WORD_PAUSE_MS = 1000;

/**
 * For a button that opens a long list: the keys choose without opening it, as in a select, by a label's first letters, a
 * whole value such as "NY", or another name of a country, such as "UK". The same letter again leads to the next that
 * begins with it. A word that turns out to fit nothing leaves what was chosen before.
 */
export function useFirstLetters(
  options: readonly { value: string; label: string }[],
  value: string,
  onChange: (value: string) => void,
) {
  const word = useRef({ text: '', at: -Infinity, chosenBefore: '' });
  return (event: KeyboardEvent & { preventBaseUIHandler?(): void }) => {
    const { key, timeStamp: at } = event;
    if (key.length !== 1 || event.ctrlKey || event.metaKey || event.altKey) return;
    const last = word.current;
    const isNew = at - last.at > WORD_PAUSE_MS;
    // A blank that begins nothing opens the list.
    if (isNew && key === ' ') return;
    event.preventDefault();
    // The primitive knows only the rows that have been drawn, and would choose a wrong one or none.
    event.preventBaseUIHandler?.();
    const letter = foldText(key);
    const begunBy = (start: string) => options.filter(({ label }) => foldText(label).startsWith(start));
    const leadsOn = letter === last.text && begunBy(letter + letter).length === 0;
    const text = isNew || leadsOn ? letter : last.text + letter;
    const chosenBefore = isNew ? value : last.chosenBefore;
    word.current = { text, at, chosenBefore };
    const country = countryCodeOf(text);
    const isNamed = (option: { value: string }) =>
      foldText(option.value) === text || (country !== '' && countryCodeOf(option.value) === country);
    const fitting = begunBy(text);
    const place = fitting.findIndex((option) => option.value === value);
    const found = leadsOn
      ? fitting[(place + 1) % fitting.length]
      : // What is chosen stays while it fits: on the way over another country, an address would lose its state.
        (options.find(isNamed) ?? fitting[Math.max(place, 0)]);
    const next = found?.value ?? chosenBefore;
    if (next !== value) onChange(next);
  };
}
