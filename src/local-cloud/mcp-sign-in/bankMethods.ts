import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  FinanceConnection_Status as Status,
  type FinanceConnectionSchema,
  FinanceMethods,
} from '../../proto/duzaziru/v1/finance_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Consents } from './consents.ts';

const banksOf = (account: CloudAccount) =>
  account.keep('banks', () => ({
    all: [] as MessageInitShape<typeof FinanceConnectionSchema>[],
    pendingLinks: 0,
  }));

const linkedBank = (connectionId: string) => ({
  connectionId,
  status: Status.ACTIVE,
  hasSynced: true,
  institutionName: 'Alder Bank',
  institutionPrimaryColor: '#2b6cbf',
  accounts: [
    { name: 'Everyday', accountClass: 'cash', mask: '4471', currentBalance: 1824.6 },
    { name: 'Rainy days', accountClass: 'cash', mask: '9080', currentBalance: 12_500 },
  ].map((account, at) => ({ ...account, accountId: `${connectionId}-${at}`, currency: 'EUR' })),
});

/** One bank, which anybody can link on its page. */
export const bankMethods = (consents: Consents) =>
  backendMethods('DashboardService', FinanceMethods, {
    getFinanceOverview(_, context) {
      const { all, pendingLinks } = banksOf(callerOf(context));
      return { connections: all, pendingLinkSessions: pendingLinks };
    },
    startFinanceLink(_, context) {
      const kept = banksOf(callerOf(context));
      kept.pendingLinks++;
      let isOpen = true;
      const { url, stateId } = consents.ask({
        name: 'Alder Bank',
        onDecided(isGranted) {
          if (!isOpen) return;
          isOpen = false;
          kept.pendingLinks--;
          if (isGranted) kept.all.push(linkedBank(stateId));
        },
      });
      return { authorizationUrl: url };
    },
    deleteFinanceConnection({ connectionId }, context) {
      const kept = banksOf(callerOf(context));
      kept.all = kept.all.filter((one) => one.connectionId !== connectionId);
      return {};
    },
  });
