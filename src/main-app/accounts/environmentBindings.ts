import { createHash } from 'node:crypto';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { ParsedDurableFile } from '../../foundation/durable/durableFile.ts';
import { openReportedFile } from '../../foundation/durable/reportedFile.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { HostCore } from '../../main-core/hostCore.ts';

export type BindingOutcome = 'bound' | 'owner-mismatch' | 'unbound-durable-data';

export interface BindingQuestion {
  accountSlot: string;
  /** Names the environment: the address of the box that keeps its data on this computer. */
  descriptorUrl: string;
  allowExistingDataClaim: boolean;
  allowRebind: boolean;
  hasExistingDurableData(): boolean;
}

/** Which account an environment's data belongs to, so that no other one comes upon it. */
export interface EnvDescriptorAccountBindings {
  authorize(question: BindingQuestion): BindingOutcome;
}

type Bindings = Readonly<Record<string, string>>;

const VERSION = 1;
const KEY = /^[0-9a-f]{32}$/;

export function openEnvironmentBindings(path: string): EnvDescriptorAccountBindings {
  const { file } = openReportedFile(path, { area: 'account-bindings', parse: parseBindings });

  /**
   * Without a readable file nobody is bound, and existing data can only be claimed at a start. A damaged file that
   * couldn't be copied stays as it is: it may be readable at the next start.
   */
  const read = (): { bindings: Bindings; isWritable: boolean } => {
    const result = file.read();
    if (result.kind === 'ok') return { bindings: result.value, isWritable: true };
    const isLost = result.kind === 'damaged' && result.damage.copyPath !== null;
    if (isLost) file.discard();
    return { bindings: {}, isWritable: isLost || result.kind === 'absent' };
  };

  return {
    authorize({ accountSlot, descriptorUrl, allowExistingDataClaim, allowRebind, hasExistingDurableData }) {
      const environment = createHash('sha256').update(descriptorUrl).digest('hex').slice(0, 32);
      const account: string = accountScopeOfPrincipal({ principal: accountSlot });
      const { bindings, isWritable } = read();
      const bound = bindings[environment];
      if (bound === account) return 'bound';
      if (bound !== undefined && !allowRebind) return 'owner-mismatch';
      if (bound === undefined && !allowExistingDataClaim && hasExistingDurableData())
        return 'unbound-durable-data';
      const changed = { version: VERSION, bindings: { ...bindings, [environment]: account } };
      if (isWritable) file.write(`${JSON.stringify(changed, null, 2)}\n`);
      return 'bound';
    },
  };
}

function parseBindings(text: string): ParsedDurableFile<Bindings> {
  const stored: unknown = JSON.parse(text);
  if (!isUnknownRecord(stored) || stored.version !== VERSION || !isUnknownRecord(stored.bindings))
    throw new TypeError('invalid env-descriptor account binding file');
  const entries = Object.entries(stored.bindings);
  const isEntry = (entry: [string, unknown]): entry is [string, string] =>
    entry.every((key) => typeof key === 'string' && KEY.test(key));
  if (!entries.every(isEntry)) throw new TypeError('invalid env-descriptor account binding entry');
  return { kind: 'ok', value: Object.fromEntries(entries) };
}

/** Whether a box has left data in the folder. */
export function hasBoxDurableData(dataFolder: string): boolean {
  const holdsAnything = (name: string) => isThere(() => readdirSync(join(dataFolder, name)).length > 0);
  return (
    holdsAnything('tamb-data') ||
    holdsAnything('box-store') ||
    isThere(() => statSync(join(dataFolder, 'box-store-id')).isFile())
  );
}

function isThere(look: () => boolean): boolean {
  try {
    return look();
  } catch (error) {
    if (isMissingPathError(error)) return false;
    throw error;
  }
}

/** Only a box of one's own keeps its data on this computer, where another account could come upon it. */
export function boundEnvironmentOf({ environment, folders }: Pick<HostCore, 'environment' | 'folders'>) {
  const descriptorUrl = environment.hostGateway.url;
  return descriptorUrl === undefined
    ? null
    : {
        bindings: openEnvironmentBindings(join(folders.userData, 'account-bindings.json')),
        descriptorUrl,
        allowRebind: environment.devAllowAccountRebind,
        hasExistingDurableData: () => hasBoxDurableData(folders.dataRoot),
      };
}
