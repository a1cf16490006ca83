import type { ParsedDurableFile } from '../../../foundation/durable/durableFile.ts';
import { openReportedFile } from '../../../foundation/durable/reportedFile.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { mapValues } from '../../../foundation/mapValues.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { rpcArray, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

/** A server that is gone here, while the backend may still hold rules for these of its tools. */
export interface PendingReset {
  tools: Set<string>;
  hasRules: boolean;
}

export interface PendingResets {
  /** By server. A change outlives a restart once `keep` has been called. */
  of(account: AccountScope): Map<string, PendingReset>;
  keep(): void;
}

type ToolsByServerByAccount = Record<string, Record<string, string[]>>;

const VERSION = 1;
const toolsByServerByAccount = rpcRecord(rpcRecord(rpcArray(text)));

/** Trouble with the file costs only that a restart forgets what is pending. */
export function openPendingResets(path: string): PendingResets {
  const { file } = openReportedFile(path, { area: 'mcp', parse });
  const accounts = lazy(() => {
    const read = file.read();
    // What was damaged has been kept as a copy.
    if (read.kind === 'damaged' && read.damage.copyPath !== null) file.discard();
    return new Map(
      Object.entries(read.kind === 'ok' ? read.value : {}).map(([account, servers]) => {
        const resets = mapValues(servers, (tools) => ({ tools: new Set(tools), hasRules: true }));
        return [account, new Map<string, PendingReset>(Object.entries(resets))];
      }),
    );
  });
  return {
    of(account) {
      const resets = accounts().get(account) ?? new Map<string, PendingReset>();
      accounts().set(account, resets);
      return resets;
    },
    keep() {
      const kept: ToolsByServerByAccount = {};
      for (const [account, resets] of accounts()) {
        const withRules = [...resets].filter(([, { hasRules }]) => hasRules);
        if (withRules.length > 0)
          kept[account] = Object.fromEntries(
            withRules.map(([serverId, { tools }]) => [serverId, [...tools]]),
          );
      }
      try {
        file.write(JSON.stringify({ v: VERSION, accounts: kept }));
      } catch (error) {
        reportMcpFailure('remove-sync', error);
      }
    },
  };
}

function parse(content: string): ParsedDurableFile<ToolsByServerByAccount> {
  const stored: unknown = JSON.parse(content);
  if (!isUnknownRecord(stored)) throw new TypeError('The file of pending resets is not a JSON object');
  if (stored.v !== VERSION)
    return { kind: 'unsupported-version', version: typeof stored.v === 'number' ? stored.v : 0 };
  const accounts = toolsByServerByAccount.check(stored.accounts, []);
  if (!accounts.ok) throw new TypeError('The file of pending resets has invalid accounts');
  return { kind: 'ok', value: accounts.value };
}
