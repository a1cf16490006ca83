import { Code, ConnectError } from '@connectrpc/connect';
import { LENDING_WARNING_VERSION } from '../../foundation/model/connectors/delegatedAuthRefusal.ts';
import {
  OrvoBotDelegatedAuthRefusalDetailSchema,
  OrvoBotDelegatedAuthRefusalReason as Reason,
  OrvoBotDelegatedCredentialState as State,
  OrvoBotPluginCredentialAction as Action,
  OrvoBotPluginCredentialSource as Source,
} from '../../proto/duzaziru/v1/agent_plugins_pb.js';
import { catalogue, type CataloguePlugin } from '../mcp/catalogue.ts';
import { credentialOf } from '../mcp/credentials.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** Somebody’s own account, which a Bot may use for all. */
export interface Loan {
  userId: number;
  name: string;
  /** Which of their accounts there, when it isn’t the default one. */
  accountKey?: string | undefined;
  /** The lender’s sign-in has run out. */
  isStale?: boolean;
}

interface Held {
  id: string;
  variableNames: readonly string[];
  lentBy?: Loan;
}

export const listedPlugin = (id: string): CataloguePlugin | undefined =>
  catalogue.find((plugin) => String(plugin.id) === id);

const identifiersOf = ({ name, servers = [] }: CataloguePlugin) =>
  servers.map((server) => server.serverIdentifier ?? `plugin-${name}-${server.name}`);

/** Whether a team can give the plugin a key of its own. */
export const takesServiceAccount = (plugin: CataloguePlugin | undefined): boolean =>
  plugin?.takesServiceAccount === true;

const hasServiceAccount = ({ id, variableNames }: Held) =>
  takesServiceAccount(listedPlugin(id)) && variableNames.length > 0;

/** Whether the values that the team gives are enough, so that nobody has to sign in. */
export const needsValuesAlone = (plugin: CataloguePlugin | undefined) =>
  plugin?.variables !== undefined && !takesServiceAccount(plugin);

/** Only a sign-in that the backend keeps can be lent. */
const isLendable = (plugin: CataloguePlugin | undefined) =>
  plugin?.servers?.length === 1 && plugin.servers[0]?.road === 'locked';

export const lendablePlugins = (): bigint[] => catalogue.filter(isLendable).map(({ id }) => BigInt(id));

const isSignedIn = (
  account: CloudAccount,
  plugin: CataloguePlugin | undefined,
  accountKey: string | undefined,
) => !plugin || identifiersOf(plugin).some((identifier) => credentialOf(account, identifier, accountKey));

/** The credentials that the plugin works with, and what the viewer may do about them. */
export function credentialFieldsOf(viewer: CloudAccount, held: Held, canManage: boolean) {
  const { id, lentBy } = held;
  const plugin = listedPlugin(id);
  const isOwn = lentBy?.userId === viewer.identity.userId;
  const needsReconnect = lentBy?.isStale || (isOwn && !isSignedIn(viewer, plugin, lentBy.accountKey));
  const isServed = !lentBy && hasServiceAccount(held);
  const actions = [
    takesServiceAccount(plugin) && !isServed && Action.CONNECT_SERVICE_ACCOUNT,
    !isServed &&
      (!lentBy || (isOwn && needsReconnect)) &&
      (isLendable(plugin) || !plugin) &&
      Action.USE_DELEGATED_AUTH,
    lentBy && !isOwn && Action.REPLACE_DELEGATED_AUTH,
    (lentBy || isServed) && Action.REMOVE_CREDENTIAL,
  ];
  return {
    supportsServiceAccount: takesServiceAccount(plugin),
    credentialSource: lentBy
      ? Source.DELEGATED
      : isServed
        ? Source.SERVICE_ACCOUNT
        : needsValuesAlone(plugin)
          ? Source.UNSPECIFIED
          : Source.PER_USER,
    credentialAllowedActions: canManage ? actions.filter((action) => typeof action === 'number') : [],
    ...(lentBy && {
      delegatedCredential: {
        delegatorDisplayName: lentBy.name,
        delegatorIsViewer: isOwn,
        state: needsReconnect ? State.NEEDS_RECONNECT : State.ACTIVE,
      },
    }),
  };
}

const refused = (reason: Reason) =>
  new ConnectError('That account can’t be lent.', Code.FailedPrecondition, undefined, [
    { desc: OrvoBotDelegatedAuthRefusalDetailSchema, value: { reason } },
  ]);

export function requireLendable(
  lender: CloudAccount,
  held: Held,
  loan: { accountKey: string | undefined; acknowledgedWarningVersion: number },
): void {
  const plugin = listedPlugin(held.id);
  if (loan.acknowledgedWarningVersion !== LENDING_WARNING_VERSION) throw refused(Reason.WARNING_OUTDATED);
  if (hasServiceAccount(held)) throw refused(Reason.HAS_SERVICE_ACCOUNT);
  if (plugin && plugin.servers?.length !== 1) throw refused(Reason.NOT_SINGLE_SERVER);
  if (plugin && !isLendable(plugin)) throw refused(Reason.NOT_HOSTED_OAUTH);
  if (!isSignedIn(lender, plugin, loan.accountKey)) throw refused(Reason.NO_LOGIN);
}
