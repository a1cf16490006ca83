import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { type Check, passes, wholeNumberIn } from './checks.ts';
import { localDate, webAddress } from './commonFields.ts';

export type Need = 'required' | 'optional';
type ElementReader<Item> = (label: string, value: unknown, index: number) => Item | undefined;

/**
 * Reads one card field by field. Each operation takes the field's path as its label, and gives the value or undefined.
 * It explains in `errors` what it refuses, so that the Bot can correct its card and send it again. Lenient mode is for
 * cards that were accepted once and are read from a transcript.
 */
export class StrictReader {
  readonly strict: boolean;
  readonly errors: string[] = [];

  constructor({ strict }: { strict: boolean }) {
    this.strict = strict;
  }

  refuse(...sentences: string[]): undefined {
    this.errors.push(...sentences);
    return undefined;
  }

  checked<Value>(label: string, value: unknown, check: Check<Value>, mustBe: string): Value | undefined {
    return passes(check, value) ? value : this.refuse(`${label} must be ${mustBe}.`);
  }

  record(label: string, value: unknown, need: Need = 'required'): Record<string, unknown> | undefined {
    if (value === undefined && need === 'optional') return undefined;
    return isUnknownRecord(value) ? value : this.refuse(`${label} must be an object.`);
  }

  /** Trimmed. An empty text counts as absent. */
  text(label: string, value: unknown, max: number, need: Need): string | undefined {
    if (value !== undefined && typeof value !== 'string') return this.refuse(`${label} must be text.`);
    const text = value?.trim();
    if (!text) return need === 'required' ? this.refuse(`${label} is required.`) : undefined;
    if (text.length > max) return this.refuse(`${label} is ${text.length} characters; keep it to ${max}.`);
    return text;
  }

  url(label: string, value: unknown, need: Need): string | undefined {
    if (value === undefined && need === 'optional') return undefined;
    return this.checked(label, value, webAddress, 'a full http or https address');
  }

  /** A stored card that lacks only a picture is still whole. */
  picture(label: string, value: unknown): string | undefined {
    if (this.strict) return this.url(label, value, 'optional');
    return passes(webAddress, value) ? value : undefined;
  }

  member<const Value extends string>(label: string, value: unknown, values: readonly Value[]) {
    return isOneOf(values, value) ? value : this.refuse(`${label} must be one of ${values.join(', ')}.`);
  }

  optionalDate(label: string, value: unknown): string | undefined {
    return value === undefined ? undefined : this.checked(label, value, localDate, 'a date, like 2026-11-20');
  }

  optionalQuantity(label: string, value: unknown): number | undefined {
    if (value === undefined) return undefined;
    return this.checked(label, value, wholeNumberIn(1), 'a whole number of at least 1');
  }

  /** Elements that fail are left out, and so are those beyond the maximum. */
  list<Item>(
    label: string,
    value: unknown,
    min: number,
    read: ElementReader<Item>,
    max = Infinity,
  ): Item[] | undefined {
    if (!Array.isArray(value)) return this.refuse(`${label} must be a list.`);
    if (value.length < min || (this.strict && value.length > max)) {
      const wanted = max === Infinity ? `at least ${min}` : `${min} to ${max}`;
      this.refuse(`${label} must list ${wanted}; it has ${value.length}.`);
    }
    return value
      .slice(0, max)
      .map((element, index) => read(`${label}[${index}]`, element, index))
      .filter((item) => item !== undefined);
  }

  /** Reads a list that may be absent. Also gives undefined when no element is left. */
  optionalList<Item>(label: string, value: unknown, read: ElementReader<Item>, max: number) {
    return value === undefined ? undefined : unlessEmpty(this.list(label, value, 0, read, max));
  }
}

export const unlessEmpty = <Item>(list: Item[] | undefined): Item[] | undefined =>
  list?.length ? list : undefined;
