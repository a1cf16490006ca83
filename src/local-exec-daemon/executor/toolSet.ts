import type { Verdict } from '../../foundation/local-tools/decideUse.ts';
import type { SpendOutcome } from '../../foundation/local-tools/spendApproval.ts';
import type { LocalToolList } from './executorContract.ts';
import type { LocalToolCall } from './executorRequest.ts';
import type { LocalToolOutcome } from './executorResponse.ts';
import type { RequestOrigin } from './requestOrigin.ts';

export interface ConsentApp {
  bundleId: string;
  name: string;
}

/** What the executor lends a tool for one call. Each question about consent is answered afresh. */
export interface ToolRun {
  origin: RequestOrigin;
  receivedAtMs: number;
  signal: AbortSignal;
  /** Tells the Bot that the system is asking the user for a permission. */
  permissionPending(reason: string): void;
  permissionGranted(): void;
  /** Why no device tool may run now. Ask again after a wait. */
  refusal(): string | undefined;
  /** For tools that learn from their input which app they use. */
  decideAppUse(bundleId: string): Verdict;
  /** Uses up the call's approval for the mail of that digest. */
  spendSendApproval(target: string): Promise<SpendOutcome>;
}

/** Local tools of one kind. The executor has checked for refusals and for `consentApp` before it calls `run`. */
export interface LocalToolSet {
  offers(toolId: string): boolean;
  localTools(accountScope: string): Promise<Partial<LocalToolList>>;
  /** The app that the user must have allowed for this tool. */
  consentApp(toolId: string): ConsentApp | undefined;
  /** True once after the user has granted the system's permission for this tool. */
  takeFreshGrant?(toolId: string): boolean;
  localToolHelperName?(): string | undefined;
  run(call: LocalToolCall, run: ToolRun): Promise<LocalToolOutcome>;
  close?(): Promise<void>;
}

/** The call comes again once the user has allowed the app. */
export const askForApp = (app: ConsentApp): LocalToolOutcome => ({
  status: 'ask',
  outputJson: JSON.stringify(app),
});

export const succeededWith = (output: object): LocalToolOutcome => ({
  status: 'done',
  outputJson: JSON.stringify(output),
});

export const failedWith = (error: string): LocalToolOutcome => ({ status: 'failed', error });

/** The outcome of a call that may not use the app now. */
export function withheldAppUse(run: ToolRun, app: ConsentApp): LocalToolOutcome | undefined {
  const refusal = run.refusal();
  if (refusal !== undefined) return failedWith(refusal);
  const verdict = run.decideAppUse(app.bundleId);
  if (verdict.kind === 'allow') return undefined;
  return verdict.kind === 'ask' ? askForApp(app) : failedWith(verdict.reason);
}
