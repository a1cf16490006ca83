import { type KeyboardEvent, useRef } from 'react';
import { countryCodeOf } from '../model/postal/countries.ts';
import { foldText } from '../searchWords.ts';

/** Letters typed after this pause may continue the word, as slow typists do, or begin another. */
const WORD_PAUSE_MS = 1000;

interface Option {
  value: string;
  label: string;
}

interface Word {
  text: string;
  chosenBefore: string;
}

/** "St. Lucia" and "Côte d’Ivoire" are typed in several ways. */
const plain = (text: string) => foldText(text).replace(/[.'’]/g, '').replaceAll('&', 'and');

/** "o" also leads to "Østrig", but "ø" only there. */
function begunBy(options: readonly Option[], start: string): readonly Option[] {
  const begun = plain(start);
  const exact = start === begun ? [] : options.filter(({ label }) => label.toLowerCase().startsWith(start));
  return exact.length > 0 ? exact : options.filter(({ label }) => plain(label).startsWith(begun));
}

/** "sss" is the third that begins with "s", unless a name begins with "ss". */
function optionOf(options: readonly Option[], { text, chosenBefore }: Word): Option | undefined {
  const [letters = ''] = /^(.)\1*/u.exec(text) ?? [];
  const steps = begunBy(options, letters.slice(0, 2)).length === 0 ? letters.length - 1 : 0;
  // A blank may also confirm what the letters have chosen.
  const typed = text.slice(steps).trimEnd();
  const start = plain(typed);
  if (start === '') return undefined;
  const fitting = begunBy(options, typed);
  const place = Math.max(
    fitting.findIndex(({ value }) => value === chosenBefore),
    0,
  );
  if (typed.length === 1) return fitting[(place + steps) % fitting.length];
  return namedBy(options, fitting, start) ?? fitting[place];
}

/** The one whose whole name or value was typed, or another name of a country, such as "UK". */
function namedBy(options: readonly Option[], fitting: readonly Option[], name: string): Option | undefined {
  const country = countryCodeOf(name);
  return (
    // A calling code may follow.
    fitting.find(({ label }) => plain(label).replace(/ \+\d+$/, '') === name) ??
    options.find(({ value }) => plain(value) === name || (country !== '' && countryCodeOf(value) === country))
  );
}

/**
 * For the field above an open list: the options that hold the typed letters. First comes the one that the letters would
 * choose while the list is closed. Else "US" and Enter would choose Australia.
 */
export function searchOptions(options: readonly Option[], typed: string): readonly Option[] {
  const letters = typed.trim().toLowerCase();
  const name = plain(letters);
  if (name === '') return options;
  const begun = begunBy(options, letters);
  const named = namedBy(options, begun, name);
  const holding = options.filter(({ label }) => plain(label).includes(name));
  return [...new Set([...(named ? [named] : []), ...begun, ...holding])];
}

const NOTHING_TYPED = { words: [] as readonly Word[], at: -Infinity, chosen: '' };

/**
 * For a button that opens a long list: the keys choose without opening it, as in a select, by a label's first letters, a
 * whole value such as "NY", or another name of a country, such as "UK". The same letter again leads to the next that
 * begins with it. A word that turns out to fit nothing leaves what was chosen before.
 */
export function useTypeahead(options: readonly Option[], value: string, onChange: (value: string) => void) {
  /** The words that the last letters may mean, the longest first. After each pause, another word may begin. */
  const typed = useRef(NOTHING_TYPED);
  return (event: KeyboardEvent & { preventBaseUIHandler?(): void }) => {
    const { key, timeStamp: at } = event;
    // A user who comes back begins a new word: "C" and later "O" aren't Colorado.
    if (key === 'Tab') typed.current = NOTHING_TYPED;
    const isBackspace = key === 'Backspace';
    if ((key.length !== 1 && !isBackspace) || event.ctrlKey || event.metaKey || event.altKey) return;
    const last = typed.current;
    const goesOn = last.chosen === value;
    const beginsWord = !goesOn || at - last.at > WORD_PAUSE_MS;
    const words = [
      ...(goesOn ? last.words : []),
      ...(beginsWord ? [{ text: '', chosenBefore: value }] : []),
    ].map(({ text, chosenBefore }) => ({
      text: isBackspace ? text.slice(0, -1) : text + key.toLowerCase(),
      chosenBefore,
    }));
    // A blank that continues no word opens the list.
    if (beginsWord && key === ' ' && !words.some(({ text }) => begunBy(options, text).length > 0)) return;
    event.preventDefault();
    // The primitive knows only the rows that have been drawn, and would choose a wrong one or none.
    event.preventBaseUIHandler?.();
    const found = words.map((word) => optionOf(options, word)).find(Boolean);
    const chosen = found?.value ?? words.at(-1)?.chosenBefore ?? value;
    typed.current = { words, at, chosen };
    if (chosen !== value) onChange(chosen);
  };
}
