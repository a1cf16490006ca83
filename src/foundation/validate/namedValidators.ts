import { parseAgentId } from '../model/bots/agentId.ts';
import { isSessionId } from '../model/bots/sessionIds.ts';
import { isTextUpTo, isWholeNumberIn } from './bounded.ts';
import { oneOf, payloadMapped, payloadMatching, payloadRead } from './payload.ts';
import { rpcBoolean, rpcBytes, rpcNumber, rpcString, rpcUnknown } from './rpcValidator.ts';

// The words in which the method tables name their arguments. A rule that only one subject has is defined with that
// subject.

export const text = rpcString();
export const number = rpcNumber();
export const flag = rpcBoolean();
export const bytes = rpcBytes();
export const anyValue = rpcUnknown();

export const choice = <const Value extends string>(...values: readonly Value[]) =>
  oneOf(values.map((value) => JSON.stringify(value)).join(' | '), values);

export const textMatching = (label: string, matches: (value: string) => boolean) =>
  payloadMatching(label, (value): value is string => typeof value === 'string' && matches(value));

export const textUpTo = (label: string, maxLength: number) =>
  payloadMatching(label, (value) => isTextUpTo(value, maxLength));

export const wholeNumber = (label: string, least: number, most?: number) =>
  payloadMatching(label, (value) => isWholeNumberIn(value, least, most));

const isFilled = (value: string): boolean => value.trim() !== '';

export const nonEmptyText = textMatching('non-empty string', (value) => value !== '');
export const nonBlankText = textMatching('non-blank string', isFilled);
/** Handlers get the text without the blanks around it. */
export const trimmedText = payloadMapped(textMatching('non-empty string', isFilled), (value) => value.trim());

export const agentId = payloadRead('agent id', parseAgentId);
export const sessionId = payloadMatching('session id', isSessionId);

export const positiveInteger = wholeNumber('positive integer', 1);
