import { act } from 'react';
import { describe, expect, test, vi } from 'vitest';
import { cloudAgentLinkOf } from '../../../foundation/model/links/referenceLinks.ts';
import { mentionHandlesOf } from '../../client/rich-text/mentionRuns.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { ShownTranscriptContext } from '../references/shownTranscript.ts';
import { TRANSCRIPT_MARKDOWN_COMPONENTS } from './components.tsx';
import { elementOfTree } from './elementOfTree.ts';
import { parseMarkdown } from './plugins.ts';
import { parseMarkdownTable } from './tables/parseMarkdownTable.ts';
import { SizedTableContext } from './tables/sizedTableContext.ts';
import { mountProse } from './testing/mountProse.tsx';
import { TranscriptInlineMarkdown } from './TranscriptInlineMarkdown.tsx';
import { TranscriptMarkdown } from './TranscriptMarkdown.tsx';

const prose = (content: string, isStreaming = false) => (
  <TranscriptMarkdown content={content} isStreaming={isStreaming} promoteStandaloneLinks={false} />
);
const textsOf = (container: Element, selector: string) =>
  [...container.querySelectorAll(selector)].map((element) => element.textContent);
const hrefsOf = (container: Element) =>
  [...container.querySelectorAll('a')].map((a) => a.getAttribute('href'));

test.each([
  ['Steps:\n3. mix\n4. bake', 'ol[start="3"] > li', ['mix', 'bake']],
  ['Drop:\n2. Ann\n5. Ben\n   1. x\n   3. y\n5. Cem', 'ol[start="5"] > li', ['Benxy', 'Cem']],
  ['Drop:\n2. Ann\n5. Ben\n   1. x\n   3. y\n5. Cem', 'ol[start="3"] > li', ['y']],
  ['1. a\n1. b', 'ol', ['ab']],
  ['- a\n- b\n\n- c\n* d', 'ul', ['abc', 'd']],
  ['1. a\n  - b\n2. c', 'ul, ol', ['a', 'b', 'c']],
  ['42)', 'p', ['42)']],
  ['Call it\\(\\).', 'p', ['Call it().']],
  ['H<sub>2</sub>O <b>x</i> <script>1</script>', 'sub, p', ['H2O <b>x</i> <script>1</script>', '2']],
  ['It costs $5 or $6, ~3 or ~4', 'p', ['It costs $5 or $6, ~3 or ~4']],
  ['24*60*60 *is* 2*3 [or](https://a.test) 4*5', 'p, em', ['24*60*60 is 2*3 or 4*5', 'is']],
  ['\\(a\\\\) and \\(b', '.tamb-formula', ['a\\']],
  ['list\\[0\\] \\[1\\] [a \\[x+1\\]](https://a.test)', '.tamb-formula', []],
  ['\\[\nx = 1\n\\]', '.tamb-formula[data-display]', ['\nx = 1\n']],
  ['https://a.test/x,https://b.test/y，然后', 'a', ['a.test/x', 'b.test/y']],
  ['见 https://a.test/x。在**这里**看[说明](https://b.test)。', 'strong, a', ['a.test/x', '这里', '说明']],
  ['《https://a.test/x》 https://b.test/y؟**نعم**', 'strong, a', ['a.test/x', 'b.test/y', 'نعم']],
  ['שלח ל-ada@a.test, או ל-x-y@a.test.', 'a', ['ada@a.test', 'x-y@a.test']],
  ['open “www.a.test” or „https://b.test“', 'a', ['a.test', 'b.test']],
  ['https://a.test’s own and «https://b.test/x»', 'a', ['a.test', 'b.test/x']],
  ['**「重要」**です **제목(부제)**은', 'strong', ['「重要」', '제목(부제)']],
  ['Gate [012](https://a.test)', 'a', ['012']],
  ['[our site](www.a.test)', 'a[href^="https://www.a.test"]', ['our site']],
  ['later A.[^1][^2]\n\n[^1]: One\n[^2]: Two', 'sup, .footnotes li', ['1', '2', 'One', 'Two']],
  ['A.[^1][^2] B.[^3]\n\n[^1]: 1\n[^2]: 2\n[^3]: 3', '[data-follows-note]', ['2']],
  ['See [it][1].[^n]\n\n[1]: https://a.test\n[^n]: Note', 'a, section', ['it', 'Note']],
  [
    'Up.[1][2]\n\n[1]: https://a.test\n[2]: https://b.test',
    'a[href*="a.test"], a[href*="b.test"]',
    ['1', '2'],
  ],
  ['[https://bank.test](https://evil.test)', 'a', ['evil.test']],
  ['[**https://bank.test**](https://evil.test)', 'a', ['evil.test']],
  ['[https://bank.test][x]\n\n[x]: https://evil.test', 'a', ['evil.test']],
  ['- [x] done', '[role="checkbox"][aria-checked="true"]', ['']],
  ['1. run\n   ```sh\n   a\n\n   b\n   ```\n2. end', 'li pre', ['a\n\nb']],
  ['1. run\n  ```sh\na\n  ```\n2. end', 'li', ['run', 'end']],
  ['-\trun\n\t```\n\ta\n\t```\n\nThen\n\n```\nb\n```', 'pre', ['a', 'b']],
  ['https://github.com/o/r/pull/7, then', '[data-bound]', ['r#7,']],
  [
    '[2](https://a.test) [Acme ($ACME)](https://a.test)',
    '[data-style="citation"], [data-style="entity"]',
    ['2', 'Acme ACME'],
  ],
  [
    '@juniper berry says hi, @everyone, @nobody a@b.c',
    '[data-type="mention"]',
    ['juniper berry', 'everyone'],
  ],
])('draws %j', async (content, selector, texts) => {
  const { container } = await mountProse(prose(content));
  const shown = [...container.querySelectorAll(selector)].map((element) =>
    element.matches('.tamb-formula')
      ? element.getAttribute('data-copy-text')?.slice(2, -2)
      : // A code block ends in a line break as soon as its view has loaded.
        element.textContent.trimEnd(),
  );
  expect(shown).toEqual(texts);
});

test('a long answer keeps its sources', async () => {
  const paragraphs = 'See [the guide][1].[^n]\n\n'.repeat(400);
  const sources = '[1]: https://a.test\n[^n]: From [b]\n\n    and more\n\n[b]: https://b.test';
  const { container } = await mountProse(prose(paragraphs + sources));
  await vi.waitFor(() => expect(textsOf(container, '.footnotes li')).toEqual(['From band more']));
  expect(new Set(textsOf(container, 'p:has(sup)'))).toEqual(new Set(['See the guide.1']));
  expect(hrefsOf(container)).toHaveLength(401);
});

describe('a text that streams', () => {
  const answer = `## A **bold** plan

Take *one* or __two__, ~~not~~ \`a*b\` and <b>more</b>: see [the guide](https://a.test/guide), [\`go\`](https://a.test/guide), [the rules][r] or https://a.test/x &amp; \\(x^2\\).

1. first, with **bold *and* more**
   - [x] inner

   \`\`\`sh
   ls
   \`\`\`
2. second

| Name | Price |
|:-----|------:|
| **Tea** | 3 |

> quoted
- item

$$
a^2
$$

\`\`\`js
let a = 1;

a++;
\`\`\`
---
Done.

[r]: https://a.test/guide "Rules"`;

  test('never shows its marks, keeps its finished blocks, and ends as the finished text', async () => {
    const { container, render } = await mountProse(prose('', true));
    let heading: Element | null = null;
    for (let length = 1; length <= answer.length; length++) {
      const content = answer.slice(0, length);
      await render(prose(content, true));
      const shown = container.cloneNode(true) as Element;
      for (const verbatim of shown.querySelectorAll('code, .tamb-formula')) verbatim.remove();
      expect(shown.textContent, content.slice(-30)).not.toMatch(/[*_~`|[\]<>#$\\-]|https?:|&\w/);
      expect(container.querySelectorAll('h1, h2').length).toBeLessThan(2);
      expect(hrefsOf(container).filter((href) => !/\/(guide|x)$/.test(href ?? ''))).toEqual([]);
      heading ??= container.querySelector('h2');
    }
    await render(prose(answer));
    expect(container.querySelector('h2')).toBe(heading);

    const whole = await mountProse(
      elementOfTree(parseMarkdown(answer, 'prose'), TRANSCRIPT_MARKDOWN_COMPONENTS),
    );
    const shapeOf = (root: Element) =>
      [...root.querySelectorAll('p, h2, ol, ul, li, pre, td, hr, blockquote')]
        .filter((element) => !element.querySelector('.tamb-formula'))
        .map((element) => `${element.localName} ${element.textContent}`);
    expect(shapeOf(container)).toEqual(shapeOf(whole.container));
  });

  test.each([
    ['Up by 4% [1][2], mostly', 'Up by 4% [1][2], mostly'],
    ['见 https://a.test/_x/B_(y)。在这里看[说明', '见 a.test/_x/B_(y)。在这里看说明'],
  ])('shows %j as it will stay', async (content, shown) => {
    const { container } = await mountProse(prose(content, true));
    expect(container.textContent).toBe(shown);
  });

  test('starts over when its beginning changes', async () => {
    const { container, render } = await mountProse(prose('one\n\ntwo\n\nthree\n\nfour', true));
    await render(prose('uno\n\ntwo\n\nthree\n\nfour!', true));
    expect(textsOf(container, 'p')).toEqual(['uno', 'two', 'three', 'four!']);
  });
});

describe('links', () => {
  const content = `[a](javascript:alert(1)) [b](/w/main) [c](data:text/html,x) [d](https://a.test) [e](mailto:x@a.test)
[f](skill:s) [g](message:task/9) [h](message:e1) [i](message:gone) \`/home/me/a.md\` ![j](https://a.test/p.png)`;
  const shell = {
    openThread: vi.fn(),
    seedPrompt: vi.fn(),
    openReference: vi.fn(),
    openFile: vi.fn(),
  };
  const transcript = {
    agentId: 'bot-1',
    resolveEntry: (id: string) => (id === 'e1' ? { id, kind: 'notice' as const, text: '' } : null),
    isEntryInScope: () => false,
    scrollToEntry: vi.fn(),
    revealEntry: vi.fn(),
  };
  const view = (
    <ShellActionsContext value={shell}>
      <ShownTranscriptContext value={transcript}>{prose(content)}</ShownTranscriptContext>
    </ShellActionsContext>
  );

  test('open what they name, and nothing is loaded', async () => {
    const { container, opened } = await mountProse(view);
    expect(container.querySelector('img')).toBeNull();
    for (const control of container.querySelectorAll<HTMLElement>('a, button, [role="button"]'))
      await act(async () => control.click());
    expect(opened).toEqual(['https://a.test/', 'mailto:x@a.test', 'https://a.test/p.png']);
    expect(shell.openReference).toHaveBeenCalledWith({ kind: 'skill', id: 's' }, 'f');
    expect(shell.openThread).toHaveBeenCalledWith({
      agentId: 'bot-1',
      taskId: 'task',
      focusEntryId: 'task/9',
    });
    expect(transcript.revealEntry).toHaveBeenCalledWith('e1');
    expect(shell.openFile).toHaveBeenCalledWith({ agentId: 'bot-1', path: '/home/me/a.md', name: 'a.md' });
  });

  test('of an untrusted text lead nowhere in the app', async () => {
    const { container } = await mountProse(view, { isTrusted: false });
    expect(textsOf(container, 'a, button, [role="button"]')).toEqual(['d', 'e', 'j']);
  });

  test('to a cloud agent open outside, unless the text is trusted and the window has a place for them', async () => {
    const link = prose(`[run](${cloudAgentLinkOf('ks-11111111-2222-4333-8444-555555555555')})`);
    const withOpener = (
      <ShellActionsContext value={{ ...shell, openCloudAgent: vi.fn() }}>{link}</ShellActionsContext>
    );
    expect(textsOf((await mountProse(link)).container, 'a')).toEqual(['run']);
    expect(textsOf((await mountProse(withOpener, { isTrusted: false })).container, 'a')).toEqual(['run']);
    expect(textsOf((await mountProse(withOpener)).container, 'button')).toEqual(['run']);
  });

  test('alone in a paragraph become cards where that is asked for', async () => {
    const { container } = await mountProse(
      <TranscriptMarkdown content={'[A](https://a.test)\n\n[B](https://a.test) b'} />,
    );
    expect(textsOf(container, '[data-style="card"] > span')).toEqual(['A']);
  });
});

test('a cached text finds the mentions of the conversation that it is shown in', async () => {
  const inRoomWith = (name: string) => (
    <TranscriptMarkdown content="Ask @Ann or @Bob." matcher={mentionHandlesOf([{ id: 'person:1', name }])} />
  );
  expect(textsOf((await mountProse(inRoomWith('Ann Lee'))).container, '[data-type]')).toEqual(['Ann']);
  expect(textsOf((await mountProse(inRoomWith('Bob'))).container, '[data-bound]')).toEqual(['Bob.']);
});

test('a table card sets its cells by their layout', async () => {
  const parsed = parseMarkdownTable(
    '| | Cost<br>in € |\n|-|-|\n| Tea | 1.5 |\n| Jam | 2 |\n| **Total** | 3.5 |',
  );
  const { container } = await mountProse(
    <SizedTableContext value={parsed}>{prose(parsed.table)}</SizedTableContext>,
  );
  expect(textsOf(container, 'th[scope="row"], small')).toEqual(['in €', 'Tea', 'Jam', 'Total']);
  expect(textsOf(container, 'td[data-numeric]:has([data-pad=".0"])')).toEqual(['2']);
});

test('the inline renderer keeps emphasis and outside links, and the words of the rest', async () => {
  const { container } = await mountProse(
    <TranscriptInlineMarkdown content="# A *b* [c](skill:x) [d](https://a.test)" />,
  );
  expect(container.textContent).toBe('A b c d');
  expect([...container.children].map(({ localName }) => localName)).toEqual(['em', 'a']);
});
