import type { OnboardingAuth } from '../../client/account/useAuth.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SignInCast } from './SignInCast.tsx';
import { text } from './messages.ts';
import { LoginFlightActions } from './LoginFlightActions.tsx';
import { SignInProblem } from './SignInProblem.tsx';

export interface SignInPendingProps {
  headingId: string;
  auth: OnboardingAuth;
  problem: string | null;
}

/** The user is in the browser, has lost the way there, or is just back. */
export function SignInPending({ headingId, auth, problem }: SignInPendingProps) {
  const say = useTranslate();
  return (
    <>
      <SignInCast isAlone />
      <div role="status">
        <h1 className="tamb-onboarding__heading" id={headingId}>
          {say(text.continueInBrowser)}
        </h1>
        <p className="tamb-onboarding__lead">{say(text.continueLead)}</p>
      </div>
      <div className="tamb-onboarding__footer tamb-large-actions">
        {auth.flight ? (
          <LoginFlightActions {...auth} />
        ) : (
          <Button variant="primary" size="lg" isPending pendingLabel={say(text.signingIn)}>
            {say(text.signIn)}
          </Button>
        )}
        <SignInProblem text={problem} />
      </div>
    </>
  );
}
