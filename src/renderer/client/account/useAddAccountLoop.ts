import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useAlert } from '../notices/useAlert.ts';
import { useClient } from '../useClient.tsx';
import { hostAuthMessage } from './hostAuthMessage.ts';
import { text } from './messages.ts';

/** Adds an account, and offers another try for as long as the computer's policy refuses the one that was chosen. */
export function useAddAccountLoop(): () => Promise<void> {
  const say = useTranslate();
  const { auth } = useClient();
  const { raise } = useAlert();

  const offerAnother = () => {
    const { status } = auth.snapshots.get();
    const email = status.kind === 'logged-in' ? status.email : undefined;
    return raise({
      kind: 'confirm',
      title: say(text.accountRefused),
      description: email ? say(text.accountRefusedStaying, { email }) : say(text.accountRefusedDetail),
      confirmLabel: say(text.tryAnotherAccount),
    });
  };

  return async () => {
    let outcome;
    do outcome = await auth.addAccount();
    while (outcome.kind === 'refused-by-policy' && (await offerAnother()));
    if (outcome.kind !== 'failed') return;
    const description = hostAuthMessage(outcome.error, say);
    await raise({ kind: 'notice', title: say(text.accountNotAdded), description });
  };
}
