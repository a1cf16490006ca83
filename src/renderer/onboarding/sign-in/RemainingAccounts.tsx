import { useId } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { AccountAvatar } from '../../avatars/AccountAvatar.tsx';
import type { OnboardingAuth } from '../../client/account/useAuth.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { initialsOf } from '../../platform/app-kit/avatar/initialsOf.ts';
import { KitRow } from '../../platform/app-kit/rows/KitRow.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './remainingAccounts.css';
import { SignInProblem } from './SignInProblem.tsx';

/** Signing out removes one account. The next person here could open the others, so their owners must see them. */
export function RemainingAccounts({ auth }: { auth: Pick<OnboardingAuth, 'isPending' | 'switchAccount'> }) {
  const say = useTranslate();
  const headingId = useId();
  const { savedAccounts } = useClient();
  const list = shownValue(useStore(savedAccounts.snapshots));
  const signOut = useAction(savedAccounts.removeAccount);
  if (!list?.accounts.length) return null;
  const isBusy = auth.isPending || signOut.isPending;
  return (
    <section className="tamb-remaining-accounts" aria-labelledby={headingId}>
      <h2 id={headingId}>{say(text.stillSignedIn)}</h2>
      <ul>
        {list.accounts.map(({ id, name, email, avatar: avatarDataUrl = null }) => {
          const label = name ?? email ?? say(text.unnamedAccount);
          const account = { monogram: initialsOf({ name, email }), avatarDataUrl, isSignedIn: true };
          return (
            <li key={id}>
              <KitRow
                icon={<AccountAvatar account={account} sizePx={28} />}
                title={<bdi>{label}</bdi>}
                detail={name && email}
                isTrailingPinned
                trailing={
                  <>
                    <Button
                      aria-label={say(text.continueAs, { name: label })}
                      disabled={isBusy}
                      onClick={() => reportOutcome('switch-account', auth.switchAccount(id))}
                    >
                      {say(sharedText.continue)}
                    </Button>
                    <Button
                      variant="ghost"
                      aria-label={say(text.signOutNamed, { name: label })}
                      isPending={signOut.pendingArgs?.[0] === id}
                      disabled={isBusy}
                      onClick={() => signOut.dispatch(id)}
                    >
                      {say(sharedText.signOut)}
                    </Button>
                  </>
                }
              />
            </li>
          );
        })}
      </ul>
      <SignInProblem text={signOut.failure ? say(text.notSignedOut) : null} />
    </section>
  );
}
