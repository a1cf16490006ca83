import { useEffect, useId } from 'react';
import { useOnboardingAuth } from '../client/account/useAuth.ts';
import { lazyComponent } from '../platform/lazyModule.tsx';
import { KeyringNotice } from './sign-in/KeyringNotice.tsx';
import { SignInCard } from './sign-in/SignInCard.tsx';
import { SignInTermsNotice } from './sign-in/SignInTermsNotice.tsx';
import './onboarding.css';

const walk = lazyComponent(() => import('./Walkthrough.tsx'), 'onboarding');
const Walk = walk.component(
  (module) => module.Walkthrough,
  () => <div className="tamb-onboarding" />,
);

/** All that comes before the shell. */
export const FirstRun = ({ isSignedIn }: { isSignedIn: boolean }) => (isSignedIn ? <Walk /> : <Landing />);

function Landing() {
  const headingId = useId();
  const auth = useOnboardingAuth();
  const isSigningIn = auth.status.kind !== 'logged-out';
  useEffect(() => {
    if (isSigningIn) void walk.preload();
  }, [isSigningIn]);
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
