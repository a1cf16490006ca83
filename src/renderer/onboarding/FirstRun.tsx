import { useId, useLayoutEffect } from 'react';
import { useOnboardingAuth } from '../client/account/useAuth.ts';
import { useClient } from '../client/useClient.tsx';
import { KeyringNotice } from './sign-in/KeyringNotice.tsx';
import { SignInCard } from './sign-in/SignInCard.tsx';
import { SignInTermsNotice } from './sign-in/SignInTermsNotice.tsx';
import './onboarding.css';

/** The steps before the shell. The flow ends when no step follows. */
export function FirstRun({ isSignedIn }: { isSignedIn: boolean }) {
  const { firstRun } = useClient();
  // LATER(onboarding): the steps after the sign-in, for those whom the probe leaves at a gate.
  useLayoutEffect(() => {
    if (isSignedIn) firstRun.completeOnboarding();
  }, [isSignedIn, firstRun]);
  return <Landing />;
}

function Landing() {
  const headingId = useId();
  const auth = useOnboardingAuth();
  return (
    <div className="tamb-onboarding">
      <main className="tamb-onboarding__step" aria-labelledby={headingId}>
        <SignInCard headingId={headingId} auth={auth} onSignIn={() => void auth.login()} />
      </main>
      <footer className="tamb-onboarding__notices">
        <KeyringNotice />
        <SignInTermsNotice />
      </footer>
    </div>
  );
}
