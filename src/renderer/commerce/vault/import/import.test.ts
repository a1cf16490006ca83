import { expect, test } from 'vitest';
import type { LoginImport, VaultCredential } from '../../../../contracts/host/vault.ts';
import { parseVaultImport } from './parseVaultImport.ts';
import type { ImportLine } from './previewItems.ts';
import { runImport } from './runImport.ts';

const now = new Date(2027, 3, 30);
const saved = (username: string, site: string): VaultCredential => ({
  id: site,
  title: '',
  username,
  notes: '',
  sites: [site],
  createdAtMs: 0,
  updatedAtMs: 0,
});

function parse(text: string, { existing = [] as VaultCredential[], cardsEnabled = true } = {}) {
  const parsed = parseVaultImport({ text, existing, cardsEnabled, now });
  if (parsed.kind === 'unrecognized') return [parsed.kind];
  return [
    parsed.format,
    ...parsed.rows.map(({ preview: { row, primary, secondary, status } }) =>
      [
        row,
        primary,
        secondary,
        'problem' in status ? status.problem : 'reason' in status ? status.reason : status.kind,
      ].join('|'),
    ),
  ];
}

const card = (fields: string) => `http://sn,,,"NoteType:Credit Card\nType:Visa\n${fields}",My card,`;
const LASTPASS = 'url,username,password,extra,name,grouping\n';

test.each<[string, string, string[]]>([
  [
    'Bitwarden',
    'folder,type,name,login_uri,login_username,login_password\n,login,Shop,"https://shop.example, https://pay.example",ada,x\n,note,Diary,,,\n\n,,Again,pay.example,ada,y\n',
    ['bitwarden', '1|Shop|ada|ready', '2|Diary||unsupported-item', '4|Again|ada|duplicate'],
  ],
  [
    'Chrome',
    '\uFEFFName,URL,Username,Password\n,https://a.example/login?next=1,ada,"a ""b"", c"\nApp,android://x@com.app/,ada,p\nOld,http://old.example,ada,p\nB,https://b.example,ada,\nC,https://c.example,ada," "\n,,,p\nHome,https://192.168.1.2:5001,ada,p\nHome,https://192.168.1.2:8443,ada,q\n',
    [
      'chrome',
      '1|a.example|ada|ready',
      '2|App|ada|invalid-website',
      '3|Old|ada|not-https',
      '4|B|ada|missing-password',
      '5|C|ada|ready',
      '6|||missing-website',
      '7|Home|ada|ready',
      '8|Home|ada|ready',
    ],
  ],
  [
    'Firefox',
    'url,username,password,httpRealm,guid\nchrome://sync,a,b,,\nhttps://www.kept.example,ada,p,,',
    ['firefox', '1|chrome://sync||unsupported-item', '2|www.kept.example|ada|duplicate'],
  ],
  ['1Password', 'Title,Url,Username,Password,Notes\n', ['1password']],
  ['Safari', 'Title,URL,Username,Password,Notes,OTPAuth\n', ['safari']],
  ['1Password with tags', 'Title,Url,Username,Password,Notes,OTPAuth,Tags\n', ['1password']],
  [
    'LastPass',
    LASTPASS +
      [
        card('Name on Card:Ada\nNumber:4000 0566 5566 5556\nSecurity Code:737\nExpiration Date:April,2027'),
        card('Number:4000056655665556\nExpiration Date:March,2027'),
        card('Number:4000056655665556\nExpiration Date:April,2027\nSecurity Code:12'),
        card('Number:4000056655665557\nExpiration Date:April,2027'),
        'http://sn,,,some words,Diary,',
      ].join('\n'),
    [
      'lastpass',
      '1|Visa •••• 5556|Ada · 04/27|ready',
      '2|Visa •••• 5556|03/27|expired-card',
      '3|Visa •••• 5556|04/27|invalid-security-code',
      '4|Visa •••• 5557|04/27|invalid-card-number',
      '5|Diary||unsupported-item',
    ],
  ],
  ['anything else', 'name,age\nAda,36', ['unrecognized']],
  ['nothing', '', ['unrecognized']],
])('reads an export of %s', (_, text, want) => {
  expect(parse(text, { existing: [saved('ada', 'kept.example')] })).toEqual(want);
});

test('an account without cards imports none', () => {
  expect(parse(LASTPASS + card('Number:1'), { cardsEnabled: false })).toEqual([
    'lastpass',
    '1|My card||cards-off',
  ]);
});

/** 70 logins, which take two calls. */
const manyLines = (): ImportLine[] => {
  const rows = Array.from({ length: 70 }, (_, index) => `,https://s${index}.example,ada,p${index}`);
  const parsed = parseVaultImport({
    text: ['name,url,username,password', ...rows].join('\n'),
    existing: [],
    cardsEnabled: true,
    now,
  });
  return parsed.kind === 'parsed' ? parsed.rows : [];
};
const countsOf = (outcomes: ReadonlyMap<ImportLine, { kind: string }>) =>
  Object.entries(Object.groupBy(outcomes.values(), ({ kind }) => kind)).map(
    ([kind, all = []]) => `${all.length} ${kind}`,
  );

test.each<[string, (count: number, call: number) => LoginImport[], string[]]>([
  [
    'refusals',
    (count) =>
      Array.from({ length: count }, (_, place) =>
        place === 3 ? { kind: 'refused', message: 'No.' } : { kind: 'imported' },
      ),
    ['68 imported', '2 refused'],
  ],
  [
    'a full vault',
    (count) => Array.from({ length: count }, () => ({ kind: 'vault_full' })),
    ['70 vault-full'],
  ],
  [
    'a second reply that is lost',
    (count, call) => {
      if (call === 2) throw new Error('lost');
      return Array.from({ length: count }, () => ({ kind: 'imported' }));
    },
    // One login of the second call turns out to be in the vault.
    ['51 imported'],
  ],
  [
    'logins that another window has saved meanwhile',
    (count) => Array.from({ length: count }, () => ({ kind: 'imported' })),
    ['1 duplicate', '69 imported'],
  ],
])('an import with %s counts each line once', async (_, answer, want) => {
  let calls = 0;
  let isSaved = want[0] === '1 duplicate';
  const outcomes = await runImport({
    lines: manyLines(),
    vault: {
      createLogins: async (logins) => answer(logins.length, ++calls),
      createCard: () => Promise.reject(new Error('no cards here')),
    },
    async readVault() {
      const vault = isSaved ? [saved('ada', 'https://s55.example')] : [];
      isSaved = true;
      return vault;
    },
    signal: new AbortController().signal,
    onProgress() {},
  });
  expect(countsOf(outcomes)).toEqual(want);
  if (want[0] === '70 vault-full') expect(calls).toBe(1);
});
