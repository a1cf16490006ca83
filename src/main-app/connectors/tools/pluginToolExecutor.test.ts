import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { create } from '@bufbuild/protobuf';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hearEdgeFailures } from '../../../foundation/errors/testing/hearEdgeFailures.ts';
import { McpResultSchema } from '../../../proto/duzaziru/v1/mcp_calls_pb.js';
import { PluginToolExecutor, type PluginToolExecutorOptions } from './pluginToolExecutor.ts';
import { createResultFiles } from './resultFiles.ts';
import { textItem } from './resultImages.ts';

const imageOf = (...bytes: number[]) => ({ data: new Uint8Array(bytes), mimeType: 'image/png' });
const success = (images: readonly ReturnType<typeof imageOf>[], text = 'Two pictures') => {
  const items = images.map((value) => ({ content: { case: 'image' as const, value } }));
  const value = { isError: false, content: [textItem(text), ...items], structuredContent: { count: 2 } };
  return create(McpResultSchema, { result: { case: 'success', value } });
};
const call = { providerIdentifier: 'draw', toolName: 'draw', name: 'draw', toolCallId: '1', args: {} };

async function run(answer: ReturnType<typeof success>, options: Partial<PluginToolExecutorOptions>) {
  const executeToolGuarded = vi.fn(async () => answer);
  const executor = new PluginToolExecutor({
    hub: { executeToolGuarded },
    identity: { agentId: 'bot' },
    mcpConfigJson: '{}',
    ...options,
  });
  const { result } = await executor.execute(call);
  expect(executeToolGuarded).toHaveBeenCalledExactlyOnceWith(call, { agentId: 'bot' }, '{}');
  const { value } = result;
  const content = result.case === 'success' ? result.value.content : [];
  return {
    value,
    shown: content.map(({ content }) => (content.case === 'text' ? content.value.text : content.case)),
  };
}

test('each stored image is followed by its path, and one without data is left alone', async () => {
  const persistImage = vi.fn(async () => '/kept/1.png');
  const { shown, value } = await run(success([imageOf(1), imageOf()]), { persistImage });
  expect(shown).toEqual(['Two pictures', 'image', 'The image above is stored at /kept/1.png', 'image']);
  expect(value).toMatchObject({ isError: false, structuredContent: { count: 2 } });
  expect(persistImage).toHaveBeenCalledOnce();
});

test('the full image is stored instead of the small one, unless storing it fails', async () => {
  const failures = hearEdgeFailures('mcp');
  const persistImage = vi.fn(async ({ data }: { data: Uint8Array }) => {
    if (data[0] === 9) throw new Error('disk full');
    return `/kept/${data[0]}.png`;
  });
  const { shown } = await run(success([imageOf(1), imageOf(2)]), {
    persistImage,
    takeFullImages: (result) => ({
      result,
      fullImages: new Map([
        [0, imageOf(8)],
        [1, imageOf(9)],
      ]),
    }),
  });
  expect(shown.filter((text) => text?.includes('stored'))).toEqual([
    'The image above is stored at /kept/8.png',
    'The image above is stored at /kept/2.png',
  ]);
  expect(failures).toEqual(['image-persist Error']);
});

test('long texts and images are stored in files that the result names', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'results-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const long = 'word '.repeat(10_000);
  const { shown } = await run(success([imageOf(1), imageOf(1)], long), createResultFiles(folder));
  const [text = '', , named = ''] = shown;
  expect(text.length).toBeLessThan(3000);
  expect(readFileSync(/stored at (.+)$/.exec(text)![1]!, 'utf8')).toBe(long);
  expect([...readFileSync(/stored at (.+)$/.exec(named)![1]!)]).toEqual([1]);
  expect(readdirSync(folder)).toHaveLength(2);
});
