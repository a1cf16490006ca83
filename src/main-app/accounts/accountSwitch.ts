import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { AccountAdmission } from './accountAdmission.ts';
import type { TambMivrenAuthService } from './auth/authService.ts';
import { reportSignIn } from './auth/reports/signInReports.ts';

/**
 * Answers with the status that the rest of the app sees afterwards, and reports whether the switch reached the intended
 * account.
 */
export type SwitchAccount = (scope: AccountScope) => Promise<AuthStatus>;

export function createAccountSwitch({
  auth,
  admission,
  telemetry,
}: {
  auth: Pick<TambMivrenAuthService, 'switchToSavedAccount'>;
  admission: Pick<AccountAdmission, 'getStatus'>;
  telemetry: Pick<Telemetry, 'recordSignIn'>;
}): SwitchAccount {
  const fail = (cause: string) => reportSignIn(telemetry, { phase: 'switch_failed', cause });
  return async (scope) => {
    try {
      await auth.switchToSavedAccount(scope);
    } catch (error) {
      fail('error');
      throw error;
    }
    const status = await admission.getStatus();
    const slot = status.kind === 'logged-in' ? status.authId : undefined;
    if (slot !== undefined && accountScopeOfPrincipal({ principal: slot }) === scope)
      reportSignIn(telemetry, { phase: 'switch_completed' });
    else fail(status.kind === 'logged-out' ? 'refused' : 'superseded');
    return status;
  };
}
