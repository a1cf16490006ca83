import { useState } from 'react';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';

interface TypedItem<Choices> {
  fields: FormValues;
  /** The fields that the form has filled by itself, and may fill again. */
  guessed: Set<string>;
  choices: Partial<Choices>;
}

/**
 * What was typed and chosen in an item's form. It outlives the dialog, as in `useTypedForm`, and is kept apart from
 * what is saved, which others may change before the form is opened again.
 */
export function useItemDraft<Choices extends object>(place: string, saved: FormValues) {
  const { typedForms } = useClient();
  const [draft] = useState(() => {
    const form = typedForms.open<TypedItem<Choices>>(place, { fields: {}, guessed: new Set(), choices: {} });
    const read = () => ({ ...saved, ...form.values.get().fields });
    return {
      form,
      guessed: form.values.get().guessed,
      /** The address assistant uses it, too. */
      store: {
        read,
        write(patch: FormValues) {
          const changed = Object.entries({ ...read(), ...patch }).filter(
            ([id, value]) => value !== (saved[id] ?? ''),
          );
          form.set({ ...form.values.get(), fields: Object.fromEntries(changed) });
        },
      },
      choose(change: Partial<Choices>) {
        const { choices, ...others } = form.values.get();
        form.set({ ...others, choices: { ...choices, ...change } });
      },
    };
  });
  const { fields, choices } = useStore(draft.form.values);
  const { guessed, store, choose, form } = draft;
  return {
    guessed,
    store,
    choose,
    choices,
    values: { ...saved, ...fields },
    forget: form.forget,
    isTyped: form.isTyped(),
  };
}

export type ItemDraft = Pick<ReturnType<typeof useItemDraft>, 'guessed' | 'store'>;
