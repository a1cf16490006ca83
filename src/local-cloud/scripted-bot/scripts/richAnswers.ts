import {
  cloudAgentLinkOf,
  fileLinkOf,
  messageLinkOf,
  skillLinkOf,
} from '../../../foundation/model/links/referenceLinks.ts';
import { botIds, seededId } from '../../world/setup/startingIds.ts';
import { diagramSamples, failingDiagrams } from './diagramSamples.ts';

const fenced = (info: string, code: string) => `\`\`\`${info}\n${code}\n\`\`\``;

export const markdownAnswer = `## Paying off the bike

You’d be done in **14 months** at 120 a month, and it would cost you *63 in interest*. Three ways to go:

| Plan | A month | Months | Interest |
| --- | ---: | ---: | ---: |
| Easy | 80 | 22 | 96.40 |
| **Steady** | 120 | 14 | 63.10 |
| Quick | 200 | 9 | 38.20 |

With a monthly rate \\(r\\), what is left of a loan \\(L\\) after \\(n\\) payments of \\(p\\) is

$$
B_n = L(1+r)^n - p\\,\\frac{(1+r)^n - 1}{r}
$$

### What I’d do

1. Set up the transfer for the day after payday.
2. Check two things in [the contract](https://bank.example.test/loans/terms):
   - whether paying early is free,
   - whether the rate is ~~variable~~ fixed.
3. Put the tax refund in when it comes.

> Paying 20 more in the first month saves more than paying 20 more in the last.

To try other sums, change \`payment\`:

${fenced(
  'python',
  `def months(loan, payment, rate=0.065 / 12):
    count = 0
    while loan > 0:
        loan = loan * (1 + rate) - payment
        count += 1
    return count`,
)}

---

- [x] Work out the plans
- [ ] Set up the transfer, once you say which`;

const repeatedLines = (step: number) => [
  `function step${step}(photos) {`,
  `  const kept = photos.filter((photo) => photo.size > ${step}); // the large ones`,
  '  return "kept " + kept.length;',
  '}',
];

export function longCodeAnswer(language: string, lineCount: number): string {
  const lines = Array.from({ length: Math.ceil(lineCount / 4) }, (_, step) => repeatedLines(step)).flat();
  return fenced(language, lines.slice(0, lineCount).join('\n'));
}

export const codeAnswer = `## Finding the duplicates

This groups the photos by their content, so a renamed copy is found too:

${fenced(
  'ts',
  `import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';

/** Files with the same bytes, by their digest. */
export async function findDuplicates(folder: string): Promise<string[][]> {
  const byDigest = new Map<string, string[]>();
  for (const name of await readdir(folder)) {
    const digest = createHash('sha256').update(await readFile(\`\${folder}/\${name}\`)).digest('hex');
    byDigest.set(digest, [...(byDigest.get(digest) ?? []), name]);
  }
  return [...byDigest.values()].filter((names) => names.length > 1);
}`,
)}

Run it:

${fenced('sh', 'node duplicates.ts ~/Pictures/Coast | tee duplicates.json')}

${fenced('json', '[["IMG_0412.jpg", "IMG_0412 (1).jpg"], ["harbour.png", "harbour-final.png"]]')}

To leave hidden files alone, add one line:

${fenced('diff', "   for (const name of await readdir(folder)) {\n+    if (name.startsWith('.')) continue;")}

${fenced('', '2 groups, 4 files, 11.2 MB to gain')}`;

/** The kinds are words such as "gantt", "broken" or "all". */
export function diagramAnswer(kinds: string): string {
  const words = (kinds.trim() || 'flowchart sequence').toLowerCase().split(/\s+/);
  const known = Object.entries(
    words.includes('all') ? diagramSamples : { ...diagramSamples, ...failingDiagrams },
  );
  const chosen = known.filter(([kind]) => words.includes(kind) || words.includes('all'));
  if (chosen.length === 0) return `I can draw these: ${known.map(([kind]) => kind).join(', ')}, or all.`;
  return chosen
    .map(([kind, source]) => `Here is a ${kind} diagram:\n\n${fenced('mermaid', source)}`)
    .join('\n\n');
}

export const chipsAnswer = ({
  entryId,
  botName,
  idOf,
}: {
  entryId: string;
  botName: string;
  /** The id that the user's account has for a Bot. */
  idOf: (id: string) => string;
}) =>
  `Everything that can stand in a line of text:

- Mentions: @${botName} and @everyone.
- What you wrote: [your message](${messageLinkOf(entryId)}).
- A skill: [Weekly review](${skillLinkOf('weekly-review')}).
- A file: [notes.md](${fileLinkOf('/home/ada/Documents/notes.md')}), or by its path, \`/home/ada/Documents/budget.csv\`.
- A pull request: https://github.com/example/garden/pull/42
- A cloud agent: ${cloudAgentLinkOf('ks-3f2b8c1e-5a47-4d09-9b6e-7c1d2e8f4a50')}
- A place in the app: [our first chat](orvobot://app/v1/agent?id=${idOf(botIds.box)}).
- Plugins: [one that you have](orvobot://app/v1/plugin/add?id=4100), [one for the weather](orvobot://app/v1/plugin/add?id=4105).
- Settings, templates and threads: [your usage](orvobot://app/v1/settings?id=usage), [a helper](orvobot://app/v1/bot-template?id=sample-inbox-keeper-1), [the form](orvobot://app/v1/task?agent=${idOf(botIds.wren)}&id=${seededId('fair-form')}).
- What isn’t there: [a plugin](orvobot://app/v1/plugin/add?id=999999), [a template](orvobot://app/v1/bot-template?id=nothing-with-this-id0).
- Sources: the tide turns at noon [1](https://tides.example.test/tenby), and the path is open [2](https://paths.example.test/coast).
- The web, mail and phone: [the timetable](https://trains.example.test/), <rhys@example.test>, [call the harbour](tel:+441632960123).
- Keys and marks: <kbd>Ctrl</kbd>+<kbd>K</kbd>, H<sub>2</sub>O, 10<sup>3</sup>, <mark>marked</mark>, <u>underlined</u>.`;

/** Nothing in it may run, load or lead anywhere by itself. What does run sets `window.wasAttacked`. */
export const hostileAnswer = `None of this may do anything:

- [a script](javascript:window.wasAttacked=true), [in capitals](JaVaScRiPt:window.wasAttacked=true), [with an entity](java&#x73;cript:window.wasAttacked=true)
- [a page in the address](data:text/html,<script>opener.wasAttacked=true</script>), [a blob](blob:https://evil.example.test/1), [the browser](chrome://settings)
- [a share](file://evil.example.test/share/run.exe), [a program](smb://evil.example.test/run), [a relative address](/w/blank), [without a scheme](//evil.example.test/)
- [https://bank.example.test](https://evil.example.test/), [with a user name](https://bank.example.test@evil.example.test/)
- [mail with a file](mailto:eve@evil.example.test?attach=/etc/passwd), [no such message](message:../../secrets), [no such skill](skill:)
- Backwards: invoice\u202efdp.exe\u202c

![plain http](http://evil.example.test/pixel.png) ![a local file](file:///etc/passwd) ![a drawing](data:image/svg+xml;base64,PHN2Zy8+)

<script>window.wasAttacked = true</script>

<img src="x" onerror="window.wasAttacked = true"> <b onclick="window.wasAttacked = true" style="position:fixed;inset:0">bold</b>

<iframe src="https://evil.example.test/"></iframe><style>body { display: none }</style><meta http-equiv="refresh" content="0;url=https://evil.example.test/">

\\(\\href{javascript:window.wasAttacked=true}{x}\\) and \\(\\def\\a{\\a\\a}\\a\\)

${fenced(
  'mermaid',
  `%%{init: {"securityLevel": "loose"}}%%
flowchart LR
  A["<img src=x onerror='window.wasAttacked=true'>"] --> B
  click B "javascript:window.wasAttacked=true"`,
)}

${'>'.repeat(60)} Deep down

${'Unbroken'.repeat(60)}`;
