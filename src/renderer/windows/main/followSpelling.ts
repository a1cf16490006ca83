import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Client } from '../../client/client.ts';
import { onceHostAnswers } from './onceHostAnswers.ts';

/** Lets the browser underline misspelled words where the user wants that, in every field that doesn't say otherwise. */
export function followSpelling(client: Pick<Client, 'auth' | 'spellCheck' | 'desktopWindow'>) {
  const { spellCheck, desktopWindow } = client;
  spellCheck.snapshots.subscribe(() => {
    const isOn = shownValue(spellCheck.snapshots.get());
    if (isOn !== undefined) document.documentElement.spellcheck = isOn;
  });
  onceHostAnswers(client, () => void spellCheck.load());
  // It may have been changed in another window.
  desktopWindow.subscribeWindowFocus(() => void spellCheck.refresh());
}
