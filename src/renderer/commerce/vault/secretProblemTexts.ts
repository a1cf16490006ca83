import {
  ORVO_BOT_SECRET_NAME_MAX_LENGTH,
  ORVO_BOT_SECRET_VALUE_MAX_KIB,
  ORVO_BOT_SECRET_VALUE_MIN_LENGTH,
  SANDBOX_MARKER,
  type SecretNameProblem,
  type SecretValueProblem,
} from '../../../foundation/model/bots/botSecretRules.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const LIMITS = {
  ORVO_BOT_SECRET_NAME_MAX_LENGTH,
  ORVO_BOT_SECRET_VALUE_MIN_LENGTH,
  ORVO_BOT_SECRET_VALUE_MAX_KIB,
};
const NAME_TEXTS = { empty: text.nameEmpty, long: text.nameLong, format: text.nameFormat };
const VALUE_TEXTS = { empty: text.valueEmpty, short: text.valueShort, long: text.valueLong };

export function useOrvoBotSecretProblemText() {
  const say = useTranslate();
  return {
    name(problem: SecretNameProblem): string {
      switch (problem.kind) {
        case 'reserved-name':
          return say(text.nameReserved, { 0: problem.name });
        case 'reserved-prefix':
          return say(text.prefixReserved, { 0: problem.prefix });
        case 'reserved-sandbox':
          return say(text.sandboxReserved, { marker: SANDBOX_MARKER });
        default:
          return say(NAME_TEXTS[problem.kind], LIMITS);
      }
    },
    value: (problem: SecretValueProblem): string => say(VALUE_TEXTS[problem], LIMITS),
  };
}
