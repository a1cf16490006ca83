import { PAGE_METHODS } from '../../../contracts/coordinator/methodTable.ts';
import type { ClientSession } from '../clientModule.ts';
import { wasNeverSent } from './failures.ts';
import { forAccount } from './forAccount.ts';
import type { CoordinatorSource, SourceMethods } from './source.ts';

/**
 * Repeats a call that was refused because it came before its port. Only for the account that made it, and once for each
 * port that came: after a failed change of account, every call is refused at once.
 */
export function reissueAfterPort(
  source: CoordinatorSource,
  session: Pick<ClientSession, 'accountScope'>,
): CoordinatorSource {
  let ports = 0;
  source.subscribeTransportState((state) => {
    if (state === 'connected') ports++;
  });

  const reissued = async (call: () => Promise<unknown>) => {
    const scope = session.accountScope();
    for (;;) {
      const portsBefore = ports;
      try {
        return await call();
      } catch (error) {
        if (!wasNeverSent(error) || scope.aborted || ports === portsBefore) throw error;
      }
    }
  };
  const methods = Object.fromEntries(
    PAGE_METHODS.map((method) => {
      const call = source[method] as (...args: unknown[]) => Promise<unknown>;
      return [
        method,
        (...args: unknown[]) => forAccount(session.accountScope(), () => reissued(() => call(...args))),
      ];
    }),
  );
  return { ...source, ...(methods as unknown as SourceMethods) };
}
