import { expect, test } from 'vitest';
import type { PolicySystem } from './managedPolicySources.ts';
import { readManagedSignInPolicy } from './managedSignInPolicy.ts';

/** Reads the policy on a computer whose sources have these contents. */
async function read(platform: string, sources: Record<string, string>): Promise<unknown> {
  const system: PolicySystem = {
    platform,
    userName: () => 'ada',
    exists: (path) => path in sources,
    async run(_program, args) {
      const text = sources[args.at(-1) ?? ''];
      if (text === undefined) throw new Error('exit code 1');
      return text;
    },
  };
  const policy = await readManagedSignInPolicy(system);
  if (policy === undefined) return undefined;
  expect(policy).toMatch(/^v1\.[\w-]+$/);
  return JSON.parse(Buffer.from(policy.slice(3), 'base64url').toString());
}

const everybody = {
  enforced: false,
  allowedOrganizationIds: [],
  allowedTeamIds: [],
  allowedLoginEmails: [],
  allowedLoginDomains: [],
};
const forAda = '/Library/Managed Preferences/ada/com.orvo-bot.desktop.plist';
const forAll = '/Library/Managed Preferences/com.orvo-bot.desktop.plist';
const key = 'HKLM\\SOFTWARE\\Policies\\OrvoBot';

test.each<[string, string, Record<string, string>, object | undefined]>([
  [
    'the enforced policy counts',
    'darwin',
    {
      [forAda]: '{"AllowedTeamId":5}',
      [forAll]: '{"SignInEnforcement":true,"AllowedLoginDomains":["@Example.test","-"]}',
    },
    { ...everybody, enforced: true, allowedLoginDomains: ['example.test'] },
  ],
  [
    'without an enforced policy, the first counts',
    'darwin',
    {
      [forAda]: '{"AllowedTeamIds":[1,2],"AllowedTeamId":2,"AllowedLoginEmails":["Ada@Example.test","bob"]}',
      [forAll]: '{"AllowedTeamId":5}',
    },
    { ...everybody, allowedTeamIds: ['1', '2'], allowedLoginEmails: ['ada@example.test'] },
  ],
  ['a policy that can’t be read is passed over', 'darwin', { [forAda]: 'broken', [forAll]: '{}' }, undefined],
  [
    'the registry is read line by line',
    'win32',
    {
      [key]: [
        key,
        '    SignInEnforcement    REG_DWORD    0x1',
        '    AllowedOrganizationIds    REG_MULTI_SZ    org-1\\0org-2',
        '    AllowedTeamId    REG_DWORD    0x10',
        '  AllowedLoginDomains    REG_SZ    example.test',
      ].join('\r\n'),
    },
    { ...everybody, enforced: true, allowedOrganizationIds: ['org-1', 'org-2'], allowedTeamIds: ['16'] },
  ],
  ['other systems have no policy', 'linux', { [forAll]: '{"SignInEnforcement":true}' }, undefined],
])('%s (%s)', async (_name, platform, sources, expected) => {
  expect(await read(platform, sources)).toEqual(expected);
});
