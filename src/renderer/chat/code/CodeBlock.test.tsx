import { act } from 'react';
import { expect, test } from 'vitest';
import { copySelectionAsMarkdown } from '../copy/copySelection.ts';
import { mountProse } from '../markdown/testing/mountProse.tsx';
import { CodeBlock } from './CodeBlock.tsx';
import type { Scheduler } from './decideTokenization.ts';
import { DefaultCode } from './DefaultCode.tsx';
import { highlightsCodeTokenizer } from './tokenizers/highlights/highlightsTokenizer.ts';
import { CodeTokenizerProvider } from './tokenizers/tokenizerContext.tsx';

test.each([3, 5000])(
  'a selection across a block of %d lines copies its code and nothing else',
  async (count) => {
    const code = Array.from({ length: count }, (_, index) => (index === 1 ? '' : `    line ${index}`)).join(
      '\n',
    );
    const { container } = await mountProse(
      <CodeBlock code={code} info="7:notes.txt" surface="message" showLineNumbers />,
    );
    const range = document.createRange();
    range.selectNodeContents(container);
    expect(copySelectionAsMarkdown(range, container)?.markdown).toBe(`\`\`\`\n${code}\n\`\`\``);
    expect(container.querySelectorAll('.ui-default-code__line').length).toBeLessThan(100);
  },
);

test('code shown before the tokenizer is warm gets its colours only when the host applies them', async () => {
  const tasks: (() => void)[] = [];
  const later: Scheduler = (task) => (tasks.push(task), () => {});
  const tokenizer = {
    ...highlightsCodeTokenizer,
    worker: { ...highlightsCodeTokenizer.worker!, supportFor: () => ({ kind: 'supported' }) as const },
  };
  const view = () => (
    <CodeTokenizerProvider tokenizer={tokenizer}>
      <DefaultCode
        code="local a = 1"
        language="lua"
        tokenization={{ kind: 'inline-when-warm', scheduleWarmup: later, scheduleApply: later }}
      />
    </CodeTokenizerProvider>
  );
  const { container, render } = await mountProse(view());
  tasks.shift()?.();
  await tokenizer.loadLanguage('lua');
  await render(view());
  expect(container.querySelector('[style*="color"]')).toBeNull();
  await act(async () => tasks.shift()?.());
  expect(container.querySelector('[style*="color"]')?.textContent).toBe('local ');
});

test.each([
  ['js', 'say("שלום"); // ברכה', 1],
  ['md', 'זהו **טקסט** חשוב', 0],
])('Hebrew in %s is read piece by piece only where it is no sentence', async (info, code, count) => {
  const { container } = await mountProse(<CodeBlock code={code} info={info} surface="message" />);
  expect(container.querySelectorAll('[data-mixed]')).toHaveLength(count);
});
