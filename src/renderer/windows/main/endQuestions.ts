import type { Client } from '../../client/client.ts';
import { declineQuestions } from '../../platform/app-kit/dialog/ask.ts';

/** What one account was asked, such as whether to unlink something, must never be done to the next. */
export function endQuestionsWithAccount({ accountSlot }: Pick<Client, 'accountSlot'>) {
  let asked = accountSlot.get();
  accountSlot.subscribe(() => {
    if (asked !== null) declineQuestions();
    asked = accountSlot.get();
  });
}
