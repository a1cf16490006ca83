import type { AuthActions } from '../../client/account/useAuth.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitLabelSwap } from '../../platform/app-kit/text/KitLabelSwap.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useTimedFlag } from '../../platform/timing/useTimedFlag.ts';
import { text } from './messages.ts';
import './loginFlightActions.css';

export type LoginFlightActionsProps = Pick<
  AuthActions,
  'reopenLoginLink' | 'copyLoginLink' | 'cancelLoginFlight'
>;

const COPIED_MS = 2000;

/** For a sign-in that continues in the browser: opens its page again, copies its link, or cancels it. */
export function LoginFlightActions(auth: LoginFlightActionsProps) {
  const say = useTranslate();
  const [isCopied, setIsCopied] = useTimedFlag(COPIED_MS);
  const copy = async () => {
    await auth.copyLoginLink();
    setIsCopied(true);
  };
  return (
    <div className="tamb-login-flight">
      <Button size="lg" autoFocus onClick={() => reportOutcome('login-link', auth.reopenLoginLink())}>
        {say(text.openAgain)}
      </Button>
      <Button size="lg" onClick={() => reportOutcome('login-link', copy())}>
        <KitLabelSwap
          active={isCopied ? 'copied' : 'idle'}
          labels={{ idle: say(text.copyLink), copied: say(text.copied) }}
        />
      </Button>
      <Button
        size="lg"
        variant="ghost"
        onClick={() => reportOutcome('login-flight', auth.cancelLoginFlight())}
      >
        {say(text.cancel)}
      </Button>
    </div>
  );
}
