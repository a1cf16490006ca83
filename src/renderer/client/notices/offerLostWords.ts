import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { AlertStore } from './alert.ts';
import { text } from './messages.ts';

interface LostWords {
  /** When left out, the title says that the words weren't saved. */
  title?: string;
  description?: string;
  words: string;
}

/** For words that can't be kept where they were written, so that the user can copy them. */
export function offerLostWords(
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
