import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { confirmDialog } from '../../../platform/app-kit/dialog/ask.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

interface Removal {
  title: string;
  description: string;
  remove(): Promise<unknown>;
}

/** Asks first. If the removal fails, the question stays open and says why. True when the item is gone. */
export const confirmRemoval = (
  { title, description, remove }: Removal,
  say: Texts['say'],
): Promise<boolean> =>
  confirmDialog({
    title,
    description,
    confirmLabel: say(text.remove),
    pendingLabel: say(text.removing),
    cancelLabel: say(text.cancel),
    destructive: true,
    initialFocus: 'cancel',
    perform: () =>
      remove().then(
        () => null,
        (error: unknown) =>
          (error instanceof ClientError && error.failure.display?.detail) || say(text.removeFailed),
      ),
  });
