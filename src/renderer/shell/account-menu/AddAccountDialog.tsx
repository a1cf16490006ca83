import { useAuthActions, useAuthState } from '../../client/account/useAuth.ts';
import { LoginFlightActions } from '../../onboarding/sign-in/LoginFlightActions.tsx';
import { KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Shows while another account signs in through the browser. */
export function AddAccountDialog() {
  const say = useTranslate();
  const auth = useAuthActions();
  const { flight } = useAuthState();
  return (
    <KitDialog
      open={flight?.flow === 'add-account'}
      onClose={() => reportOutcome('login-flight', auth.cancelLoginFlight())}
      isAnimated
      size="sm"
    >
      <KitDialogHeader>
        <KitDialogTitle>{say(text.addInBrowser)}</KitDialogTitle>
        <KitDialogDescription size="md" color="secondary">
          {say(text.addInBrowserDetail)}
        </KitDialogDescription>
      </KitDialogHeader>
      <KitDialogActions>
        <LoginFlightActions {...auth} />
      </KitDialogActions>
    </KitDialog>
  );
}
