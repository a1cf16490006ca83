import { useId } from 'react';
import { useOnboardingAuth } from '../client/account/useAuth.ts';
import { SignInCard } from './sign-in/SignInCard.tsx';
import { SignInTermsNotice } from './sign-in/SignInTermsNotice.tsx';
import './onboarding.css';

/** What the window shows while nobody is signed in. */
export function FirstRun() {
  const headingId = useId();
  const auth = useOnboardingAuth();
  return (
    <div className="tamb-onboarding">
      <main className="tamb-onboarding__step" aria-labelledby={headingId}>
        <SignInCard headingId={headingId} auth={auth} onSignIn={() => void auth.login()} />
      </main>
      <SignInTermsNotice />
    </div>
  );
}
