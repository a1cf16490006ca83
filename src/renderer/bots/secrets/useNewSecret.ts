import { type FocusEvent, useState } from 'react';
import {
  orvoBotSecretNameProblem,
  orvoBotSecretValueProblem,
} from '../../../foundation/model/bots/botSecretRules.ts';
import { useOrvoBotSecretProblemText } from '../../commerce/vault/secretProblemTexts.ts';
import { useOrvoBotSecrets } from '../../commerce/vault/useOrvoBotSecrets.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const NOTHING = { name: '', description: '', value: '' };
type Key = keyof typeof NOTHING;

/** Blanks around a key were copied along. A key of several lines stays as it is: some programs want its last line break. */
const valueOf = (typed: string) => (/[\r\n]/.test(typed.trim()) ? typed : typed.trim());

/** A secret that is typed for a Bot. Until it is saved, it lies in memory alone, also while its form is closed. */
export function useNewSecret(serverId: string, takenNames: readonly string[]) {
  const say = useTranslate();
  const problemText = useOrvoBotSecretProblemText();
  const { add, isPending, saveFailure } = useOrvoBotSecrets();
  const [typed, setTyped, forget] = useTypedForm(`new-secret:${serverId}`, NOTHING);
  const [left, setLeft] = useState<ReadonlySet<Key>>(new Set());

  const problemOf = (key: Key): string | undefined => {
    if (key === 'name') {
      if (takenNames.includes(typed.name)) return say(text.exists);
      const problem = orvoBotSecretNameProblem(typed.name);
      return problem ? problemText.name(problem) : undefined;
    }
    const problem = key === 'value' && orvoBotSecretValueProblem(valueOf(typed.value));
    return problem ? problemText.value(problem) : undefined;
  };
  return {
    isPending,
    saveFailure,
    /** Drops what was typed, when the user cancels. */
    forget,
    field: (key: Key) => ({
      value: typed[key],
      problem: left.has(key) && !isPending ? problemOf(key) : undefined,
      onChange: (value: string) => setTyped((before) => ({ ...before, [key]: value })),
      onBlur({ relatedTarget }: FocusEvent) {
        // A line that appears now would push the button away from under the pointer.
        const isPressing = relatedTarget instanceof Element && relatedTarget.closest('button') !== null;
        if (!isPressing && typed[key] !== '') setLeft((before) => new Set(before).add(key));
      },
    }),
    /** Gives the name once it is saved, or undefined with the problems shown. */
    async save(): Promise<string | undefined> {
      setLeft(new Set(['name', 'value']));
      if (isPending || problemOf('name') || problemOf('value')) return undefined;
      await add(serverId, {
        ...typed,
        description: typed.description.trim(),
        value: valueOf(typed.value),
      });
      forget();
      return typed.name;
    },
  };
}
