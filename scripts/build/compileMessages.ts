import { createHash } from 'node:crypto';
import { parse, type Token } from '@messageformat/parser';
import type { CompiledMessage, MessageToken } from '../../src/foundation/messages/compiledMessage.ts';

/** Follows from the English text alone, so that translations find their message without a list of numbers. */
export function messageIdOf(text: string, context = ''): string {
  return createHash('sha256').update(`${text}\u001f${context}`).digest('base64').slice(0, 6);
}

/** Turns a text in ICU syntax into the form that the app renders. */
export function compileMessage(text: string): CompiledMessage {
  return parse(text).map(compileToken);
}

function compileToken(token: Token): MessageToken {
  switch (token.type) {
    case 'content':
      return token.value;
    case 'octothorpe':
      return '#';
    case 'argument':
      return [token.arg];
    case 'plural':
    case 'select': {
      if (token.pluralOffset) throw new Error('plurals with an offset aren’t supported');
      const forms = token.cases.map(({ key, tokens }) => [key.replace(/^=/, ''), tokens.map(compileToken)]);
      return [token.arg, token.type, Object.fromEntries(forms) as Record<string, CompiledMessage>];
    }
    default:
      throw new Error(
        `pass "${token.arg}" already formatted: only arguments, plurals and selects are supported`,
      );
  }
}
