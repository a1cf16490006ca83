import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { isWithheld } from './displayRows.ts';
import type { McpDisplayServer } from './displayServer.ts';

export interface CredentialProbe {
  serverUrl: string;
  accountKey: string;
  serverIdentifier: string;
}

/** What to ask about the sign-ins that the backend holds for these rows. */
const credentialProbeRequests = (rows: readonly McpDisplayServer[]): CredentialProbe[] =>
  rows.flatMap((row) => {
    const { serverIdentifier, config, accounts } = row;
    if (!config || isCommandServer(config) || config.url === '' || isWithheld(row)) return [];
    // The static headers take the place of a sign-in.
    if (row.hasStaticCredentialHeaders) return [];
    if (!accounts)
      return row.hasDefaultSlotToken
        ? [{ serverUrl: config.url, accountKey: DEFAULT_MCP_ACCOUNT_KEY, serverIdentifier }]
        : [];
    return accounts
      .filter(({ hasToken }) => hasToken)
      .map(({ accountKey, serverIdentifier: own }) => ({
        serverUrl: config.url,
        accountKey,
        serverIdentifier: own ?? `${serverIdentifier}#${accountKey}`,
      }));
  });

export type SignInState = 'signedIn' | 'signedOut';

/** Whether the sign-ins that the backend holds are still good. */
export function createSignInStates(exec: Pick<BackendMcpExec, 'validateTokens'>) {
  let states: ReadonlyMap<string, SignInState> = new Map();
  return {
    latestFor: (serverIdentifier: string): SignInState | undefined => states.get(serverIdentifier),
    /** For a server to which the user has signed in since. Includes all of its accounts. */
    forget(server: string): void {
      states = new Map([...states].filter(([identifier]) => identifier.split('#')[0] !== server));
    },
    /** Never fails, since the listing shows the states too. */
    async read(rows: readonly McpDisplayServer[]): Promise<void> {
      const probes = credentialProbeRequests(rows);
      try {
        const answers = probes.length > 0 ? await exec.validateTokens(probes) : [];
        states = new Map(
          probes.flatMap(({ serverUrl, accountKey, serverIdentifier }) => {
            const answer = answers.find(
              (one) => one.serverUrl === serverUrl && one.accountKey === accountKey,
            );
            if (!answer) return [];
            const isSignedIn = answer.authState ? answer.authState === 'signedIn' : answer.hasValidToken;
            return [[serverIdentifier, isSignedIn ? 'signedIn' : 'signedOut'] as const];
          }),
        );
      } catch (error) {
        reportMcpFailure('sign-in-states', error);
      }
    },
  };
}
