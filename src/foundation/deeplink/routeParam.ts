import { accepted, type RpcValidator, refused, rpcValidator, valueKindOf } from '../validate/rpcValidator.ts';
import { DeepLinkDeclarationError } from './errors.ts';

export interface RouteStringOptions<Value extends string = string> {
  /** Holds for the whole decoded value. */
  pattern?: RegExp;
  oneOf?: readonly Value[];
  /** Lets the value have tabs and several lines. */
  lineBreaks?: boolean;
  maxDecodedLength?: number;
}

export type RouteParamClass = 'not-a-string' | 'empty' | 'control' | 'lone-surrogate' | 'invalid' | 'ok';

/** Checks one parameter of a link. Wrap it in `rpcOptional` when the parameter may be absent. */
export function routeString<const Value extends string = string>(
  given: RegExp | RouteStringOptions<Value> = {},
): RpcValidator<Value> {
  const options: RouteStringOptions<Value> = given instanceof RegExp ? { pattern: given } : given;
  const fault = faultOf(options);
  if (fault) throw new DeepLinkDeclarationError(`routeString ${fault}`);
  const { oneOf, lineBreaks, maxDecodedLength = Number.POSITIVE_INFINITY } = options;
  const pattern = options.pattern && anchored(options.pattern);
  const fits = (value: unknown): value is Value =>
    typeof value === 'string' &&
    value.length <= maxDecodedLength &&
    (!oneOf || (oneOf as readonly string[]).includes(value)) &&
    (!pattern || pattern.test(value));

  const expects = expectationOf(options, pattern);
  const validator = rpcValidator<Value>(expects, (value, path) =>
    fits(value) ? accepted(value) : refused(path, expects, valueKindOf(value)),
  );
  return lineBreaks ? Object.freeze({ ...validator, lineBreaks: true as const }) : validator;
}

export function classifyRouteParam(validator: RpcValidator<unknown>, value: unknown): RouteParamClass {
  if (typeof value !== 'string') return 'not-a-string';
  if (value === '') return 'empty';
  if (hasControlCharacter(value, validator.lineBreaks)) return 'control';
  if (!value.isWellFormed()) return 'lone-surrogate';
  return validator.check(value, []).ok ? 'ok' : 'invalid';
}

const hasControlCharacter = (text: string, lineBreaks = false): boolean =>
  /\p{Cc}/u.test(lineBreaks ? text.replaceAll(/[\t\n\r]/g, '') : text);

function faultOf({ pattern, oneOf, lineBreaks, maxDecodedLength = 1 }: RouteStringOptions): string | null {
  if (pattern && oneOf) return 'takes a pattern or a oneOf list, not both';
  if (lineBreaks && oneOf) return 'takes lineBreaks or a oneOf list, not both';
  if (!isPositiveInteger(maxDecodedLength)) return 'maxDecodedLength must be a positive integer';
  if (!oneOf) return null;
  if (oneOf.length === 0) return 'oneOf must name at least one value';
  if (new Set(oneOf).size < oneOf.length) return 'oneOf values must be distinct';
  const arePlain = oneOf.every(
    (value) => value !== '' && !hasControlCharacter(value) && value.isWellFormed(),
  );
  return arePlain ? null : 'oneOf values must be nonempty, control-character free, and well-formed UTF-16';
}

export const isPositiveInteger = (value: number): boolean => Number.isSafeInteger(value) && value >= 1;

/** Without the flags that would let a part of the value, or a later search, decide. */
const anchored = ({ source, flags }: RegExp): RegExp =>
  new RegExp(`^(?:${source})$`, flags.replaceAll(/[gmy]/g, ''));

function expectationOf({ pattern, oneOf, maxDecodedLength }: RouteStringOptions, whole?: RegExp): string {
  const kind = oneOf
    ? oneOf.map((value) => JSON.stringify(value)).join(' | ')
    : pattern
      ? `string matching /${pattern.source}/${whole?.flags}`
      : 'string';
  return maxDecodedLength === undefined ? kind : `${kind} of at most ${maxDecodedLength} characters`;
}
