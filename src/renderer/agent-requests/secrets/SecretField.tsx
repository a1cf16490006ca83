import { useId, useLayoutEffect, useRef, useState } from 'react';
import {
  orvoBotSecretValueProblem,
  type SecretValueProblem,
} from '../../../foundation/model/bots/botSecretRules.ts';
import { AnswerButton, AnswerNote, keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import type { Answer } from '../../chat/answers/useAnswer.ts';
import { useOrvoBotSecretProblemText } from '../../commerce/vault/secretProblemTexts.ts';
import { KitSecretInput, secretIn, showSecret } from '../../platform/app-kit/fields/KitSecretInput.tsx';
import { KitLabelSwap } from '../../platform/app-kit/text/KitLabelSwap.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useFormDraft } from '../../chat/answers/useFormDraft.ts';
import { text } from './messages.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

interface SecretFieldProps {
  entryId: string;
  answer: Answer<string, true>;
  labelledBy: string;
  describedBy?: string;
  /** A Bot's own secrets have limits; any other only has to be there. */
  isBotSecret: boolean;
}

/**
 * The value outlives the card as a form's values do. The input is uncontrolled, which keeps the value out of its
 * attribute. It is in no form element, since browsers remember what forms submit.
 */
export function SecretField({ entryId, answer, labelledBy, describedBy, isBotSecret }: SecretFieldProps) {
  const say = useTranslate();
  const problemText = useOrvoBotSecretProblemText();
  const input = useRef<HTMLInputElement>(null);
  const { store } = useFormDraft(entryId, ['value']);
  useLayoutEffect(() => {
    if (input.current) showSecret(input.current, store.read().value ?? '');
  }, [store]);
  const errorId = useId();
  const [problem, setProblem] = useState<SecretValueProblem>();
  const error = problem ? problemText.value(problem) : answer.note;

  async function submit() {
    const field = input.current;
    if (!field) return;
    const secret = secretIn(field);
    const found = isBotSecret || secret === '' ? orvoBotSecretValueProblem(secret) : undefined;
    setProblem(found);
    if (found) return field.focus();
    keepFocusInRow(field);
    const outcome = await answer.answer(secret);
    if (outcome?.kind !== 'landed') return;
    store.reset();
    field.value = '';
  }

  const labels = {
    submit: say(text.submit),
    saved: (
      <span className="tamb-secret__saved">
        <Icon name="check" size="xs" aria-hidden />
        {say(text.saved)}
      </span>
    ),
  };
  return (
    <>
      <div className="tamb-secret__field">
        <KitSecretInput
          ref={input}
          placeholder={say(text.placeholder)}
          disabled={!answer.canAnswer}
          aria-labelledby={labelledBy}
          aria-describedby={error ? errorId : describedBy}
          aria-invalid={error ? true : undefined}
          onSecretChange={(value) => {
            store.write({ value });
            setProblem(undefined);
          }}
          onKeyDown={({ key, nativeEvent }) => {
            if (key === 'Enter' && !isComposingKey(nativeEvent)) void submit();
          }}
        />
        <AnswerButton
          answer={answer}
          choice="submit"
          variant="primary"
          size="lg"
          onAnswer={() => void submit()}
        >
          <KitLabelSwap active={answer.phase === 'given' ? 'saved' : 'submit'} labels={labels} />
        </AnswerButton>
      </div>
      {error && (
        <div id={errorId}>
          <AnswerNote>{error}</AnswerNote>
        </div>
      )}
    </>
  );
}
