import type { CompiledMessage } from '../../src/foundation/messages/compiledMessage.ts';
import { compileMessage } from '../build/compileMessages.ts';

const TAG = /<\/?\d+\/?>/g;

/** Remembered, since each is needed for every text of some forty languages. */
const wantedSlots = new Map<string, Set<string>>();
const pluralCategories = new Map<string, readonly string[]>();

const remembered = <Key, Value>(known: Map<Key, Value>, key: Key, make: (key: Key) => Value): Value => {
  const value = known.get(key) ?? make(key);
  known.set(key, value);
  return value;
};

/** Why a translation can't stand in for its English text, or null. */
export function faultOf(english: string, translation: string, locale: string): string | null {
  let translated: CompiledMessage;
  try {
    translated = compileMessage(translation);
  } catch (error) {
    return `isn’t a valid message: ${(error as Error).message.split('\n')[0]}`;
  }
  const wanted = remembered(wantedSlots, english, () => slotsOf(compileMessage(english)));
  const found = slotsOf(translated);
  const faults = [
    ...[...wanted.difference(found)].map((slot) => `lacks ${slot}`),
    ...[...found.difference(wanted)].map((slot) => `adds ${slot}`),
    ...formFaults(
      translated,
      remembered(
        pluralCategories,
        locale,
        () => new Intl.PluralRules(locale).resolvedOptions().pluralCategories,
      ),
    ),
  ];
  return faults.length > 0 ? faults.join(', ') : null;
}

/** All that the calling code has to supply. Order and plural forms are the language's own. */
function slotsOf(message: CompiledMessage): Set<string> {
  return new Set(
    message.flatMap((token) => {
      if (typeof token === 'string') return token.match(TAG) ?? [];
      if (token.length === 1) return `{${token[0]}}`;
      const [name, kind, forms] = token;
      const own =
        kind === 'plural'
          ? [`{${name}, plural}`]
          : Object.keys(forms).map((key) => `{${name}, select, ${key}}`);
      return [...own, ...Object.values(forms).flatMap((form) => [...slotsOf(form)])];
    }),
  );
}

/**
 * A number whose form is missing would show no text at all, and a form that the language doesn't have would never show.
 */
function formFaults(message: CompiledMessage, categories: readonly string[]): string[] {
  return message.flatMap((token) => {
    if (typeof token === 'string' || token.length === 1) return [];
    const [name, kind, forms] = token;
    const inner = Object.values(forms).flatMap((form) => formFaults(form, categories));
    if (kind === 'select') return inner;
    const foreign = Object.keys(forms).filter((key) => !/^\d+$/.test(key) && !categories.includes(key));
    return [
      ...('other' in forms ? [] : [`lacks the form "other" of {${name}}`]),
      ...foreign.map((key) => `has a form "${key}" that the language lacks`),
      ...inner,
    ];
  });
}
