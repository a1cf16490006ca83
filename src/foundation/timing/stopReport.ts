import { errorClassOf } from '../errors/errorText.ts';
import { createBufferedReporter } from '../log/bufferedReporter.ts';

/** Names the one policy that stopped by itself, so that a silent end can be traced to its set-up. */
export interface PolicyStopReport {
  policyName: string;
  reason: 'tick-failed' | 'run-failed';
  errorClass: string;
}

export const policyStopReport = ({
  policyName,
  reason,
  cause,
}: Pick<PolicyStopReport, 'policyName' | 'reason'> & { cause: unknown }): PolicyStopReport => ({
  policyName,
  reason,
  errorClass: errorClassOf(cause),
});

const reporter = createBufferedReporter<[PolicyStopReport]>({
  capacity: 20,
  overflow: 'drop-newest',
  onReplayFailure: () => {},
});

/** Installs the consumer that hears of policies that stop by themselves, unless they have a `report` of their own. */
export const installPolicyStopReporter = (consumer: ((stop: PolicyStopReport) => void) | null): void =>
  reporter.install(consumer);

export const reportPolicyStop = (stop: PolicyStopReport): void => reporter.report(stop);
