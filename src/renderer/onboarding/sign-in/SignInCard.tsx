import { useState } from 'react';
import { hostAuthMessage } from '../../client/account/hostAuthMessage.ts';
import type { OnboardingAuth } from '../../client/account/useAuth.ts';
import '../../platform/app-kit/buttons/largeActions.css';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SignInCast } from './SignInCast.tsx';
import { text } from './messages.ts';
import { RemainingAccounts } from './RemainingAccounts.tsx';
import { SignInPending } from './SignInPending.tsx';
import { SignInProblem } from './SignInProblem.tsx';

export interface SignInCardProps {
  headingId: string;
  auth: OnboardingAuth;
  onSignIn: () => void;
}

export function SignInCard({ headingId, auth, onSignIn }: SignInCardProps) {
  const say = useTranslate();
  const problem = auth.error && hostAuthMessage(auth.error, say);
  // After signing in, the user stays here until it is known where they belong.
  const isPending = auth.isPending || auth.status.kind !== 'logged-out';
  // An expired sign-in may interrupt somebody who is typing, and each space would press the button that opens the
  // browser.
  const [isInterruption, setIsInterruption] = useState(
    auth.error?.kind === 'outcome' && auth.error.cause === 'sign-in-expired',
  );
  // The sign-in flight ends before it is known where the user belongs, and its page would give way to this one for a
  // moment.
  const [wasInBrowser, setWasInBrowser] = useState(false);
  const isInBrowser = isPending && (auth.flight !== null || wasInBrowser);
  if (isInBrowser !== wasInBrowser) setWasInBrowser(isInBrowser);
  if (isInBrowser) return <SignInPending headingId={headingId} auth={auth} problem={problem} />;
  return (
    <>
      <SignInCast />
      <h1 className="tamb-onboarding__heading" id={headingId}>
        {say(text.welcome)}
      </h1>
      <p className="tamb-onboarding__lead">{say(text.welcomeLead)}</p>
      <div className="tamb-onboarding__footer tamb-large-actions">
        <Button
          variant="primary"
          size="lg"
          trailingIcon="arrow-right"
          autoFocus={!isInterruption}
          isPending={isPending && auth.isLoaded}
          pendingLabel={say(text.signingIn)}
          disabled={!auth.isLoaded}
          onClick={() => {
            setIsInterruption(false);
            onSignIn();
          }}
        >
          {say(text.signIn)}
        </Button>
        <SignInProblem text={problem} />
      </div>
      <RemainingAccounts auth={auth} />
    </>
  );
}
