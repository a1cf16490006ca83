import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { AlertStore } from './alert.ts';
import { text } from './messages.ts';

interface LostWords {
  /** That they weren’t saved, unless told. */
  title?: string;
  description?: string;
  words: string;
}

/** For words that have lost their place, so that the user can take them along. */
export function offerWords(
  alert: Pick<AlertStore, 'alertWhenFree'>,
  { words, ...question }: LostWords,
): void {
  const { say } = texts.get();
  const asked = alert.alertWhenFree({
    kind: 'confirm',
    title: say(text.notSaved),
    ...question,
    confirmLabel: say(text.copyText),
    cancelLabel: say(text.close),
    initialFocus: 'surface',
    closeOnOutsidePress: false,
    perform: () =>
      writeClipboard(words).then(
        () => null,
        () => say(text.copyFailed),
      ),
  });
  reportOutcome('lost-words', asked);
}
