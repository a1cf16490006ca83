import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { createTrackedDesktopSettingsStore } from '../../main-core/settings/trackedSettingsStore.ts';
import { fenceAccount } from './accountFence.ts';

const [ada, bob] = ['ada', 'bob'] as AccountScope[];

test.each([
  ['is told of once more', [ada], false],
  ['gives way to another', [bob], true],
  ['has been away for another', [bob, ada], true],
  ['has been signed out', [null, ada], true],
])('an account that %s counts as gone: $2', (_, arrivals, hasLeft) => {
  const folder = mkdtempSync(join(tmpdir(), 'fence-'));
  const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });
  settings.scopeToAccount(ada!);
  const account = fenceAccount(settings);
  for (const scope of arrivals)
    if (scope) settings.scopeToAccount(scope);
    else settings.parkAccountScope();
  expect([account.scope, account.hasLeft()]).toEqual([ada, hasLeft]);
  rmSync(folder, { recursive: true });
});
