import { useState } from 'react';
import { vaultItemKindOf } from '../../../card-formats/forms/fieldRoles.ts';
import type { FormRequest } from '../../../card-formats/forms/userForm.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { FormChoices } from '../../client/answers/formDraft.ts';
import { useClient } from '../../client/useClient.tsx';
import { useAddresses } from '../../commerce/forms/address/useAddresses.ts';
import { regionFromLocale } from '../../platform/app-kit/fields/phoneCountry.ts';
import { homeLocaleOf } from '../../platform/messages/homeLocale.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { fieldProblemsOf, type FilledForm } from './fieldProblems.ts';
import { text } from './messages.ts';
import { submissionOf, vaultOfferOf } from './submitForm.ts';
import type { FormAnswer } from './useFormAnswer.ts';
import { useFormDraft } from '../../chat/answers/useFormDraft.ts';

export function useOpenForm(entryId: string, form: FormRequest, answer: FormAnswer) {
  const { say, locale } = useTexts();
  const { clock, orvoBotVault } = useClient();
  const { holdEntry } = useTranscriptInteractions();
  const { fields } = form;
  const canAct = answer.canAnswer;
  const draft = useFormDraft(
    entryId,
    fields.map(({ id }) => id),
  );
  const values = useStore(draft.store.values);
  const choices = useStore(draft.choices);
  const addresses = useAddresses({ fields, values: draft.store, guessed: draft.guessed, canAct });
  const isGateOn = useExposedGate('orvo_bot_vault_form_save', {
    isExposed: vaultItemKindOf(form) !== undefined,
  });
  const offer = vaultOfferOf(form, isGateOn);
  const homeRegion = regionFromLocale(navigator.language);
  // Nothing is called wrong before the first try to submit.
  const [tried, setTried] = useState<Pick<FilledForm, 'nowMs' | 'halfDates'>>();

  const filled = { form, values, choices, offer, homeRegion, locale: homeLocaleOf(locale) };
  const submission = submissionOf(filled);
  // No values at all is how the Bot is reminded of a form, so it would answer nothing.
  const isEmpty = fields.length > 0 && Object.keys(submission.values).length === 0;
  const problems: ReadonlyMap<string, MessageId> =
    tried === undefined ? new Map() : fieldProblemsOf({ fields, values, ...tried });
  const isToldEmpty = tried !== undefined && isEmpty && problems.size === 0;
  const hold = () => holdEntry?.(entryId, 'unless-pinned');

  return {
    fields,
    canAct,
    values,
    choices,
    addresses,
    offer,
    homeRegion,
    readValues: draft.store.read,
    errors: new Map([...problems].map(([id, problem]) => [id, say(problem)])),
    formError: isToldEmpty ? say(text.allEmpty) : undefined,
    onValueChange: addresses.assistant.change,
    choose(change: Partial<FormChoices>) {
      hold();
      draft.choices.set({ ...draft.choices.get(), ...change });
    },
    /** False when something must be corrected first. Fields in `leftOut` aren't sent. */
    submit(halfDates: readonly string[], leftOut?: ReadonlySet<string>): boolean {
      const trial = { nowMs: clock.now(), halfDates };
      if (isEmpty || fieldProblemsOf({ fields, values, ...trial }).size > 0) {
        hold();
        setTried(trial);
        return false;
      }
      void answer
        .give(leftOut ? submissionOf({ ...filled, leftOut }) : submission)
        .then((hasLanded) => hasLanded && submission.saveToVault && orvoBotVault.noteChanged());
      return true;
    },
  };
}

export type OpenForm = ReturnType<typeof useOpenForm>;
