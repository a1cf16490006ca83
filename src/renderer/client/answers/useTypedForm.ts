import { useCallback, useMemo } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

/**
 * `useState` for what is typed into a form, which outlives whatever closes the form: a shortcut, a link, another Bot.
 * `place` names the form and what it edits, such as `vault-card:ID`. Call `forget` once it is saved, and on “Cancel”
 * and “Discard”. `isTyped` says whether there is something to ask about before the form is thrown away, also where it
 * opened with words from the last time.
 */
export function useTypedForm<Values>(place: string, initial: Values | (() => Values)) {
  const { typedForms } = useClient();
  const form = useMemo(
    () => typedForms.open(place, initial instanceof Function ? initial() : initial),
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- as in `useState`, only the first one counts
    [typedForms, place],
  );
  const values = useStore(form.values);
  const setValues = useCallback(
    (next: Values | ((before: Values) => Values)) =>
      form.set(next instanceof Function ? next(form.values.get()) : next),
    [form],
  );
  return [values, setValues, form.forget, form.isTyped()] as const;
}
