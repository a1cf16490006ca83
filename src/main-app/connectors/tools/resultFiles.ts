import { createHash } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import type { PluginToolExecutorOptions } from './pluginToolExecutor.ts';
import { textItem } from './resultImages.ts';

/** A text beyond this would push the conversation out of a Bot's sight. */
const MOST_CHARS = 40_000;
const SHOWN_CHARS = 2000;
const EXTENSIONS = new Map([
  ['image/png', 'png'],
  ['image/jpeg', 'jpg'],
  ['image/gif', 'gif'],
  ['image/webp', 'webp'],
]);

/** Keeps in a folder what is too large for a tool's result. The same content is kept only once. */
export function createResultFiles(
  folder: string,
): Required<Pick<PluginToolExecutorOptions, 'persistImage' | 'spillLargeTexts'>> {
  const store = async (data: string | Uint8Array, extension: string) => {
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const path = join(folder, `${createHash('sha256').update(data).digest('hex')}.${extension}`);
    await writeFileAtomic(path, data, { mode: 0o600 });
    return path;
  };
  const shorten = async (text: string) => {
    const path = await store(text, 'txt');
    return `${text.slice(0, SHOWN_CHARS)}…\n\nThe whole text (${text.length} characters) is stored at ${path}`;
  };
  return {
    persistImage: ({ data, mimeType }) => store(data, EXTENSIONS.get(mimeType) ?? 'img'),
    async spillLargeTexts(answer) {
      const { result } = answer;
      if (result.case !== 'success') return answer;
      const content = result.value.content.map(async (item) => {
        const { content: shown } = item;
        if (shown.case !== 'text' || shown.value.text.length <= MOST_CHARS) return item;
        return shorten(shown.value.text).then(textItem, (error: unknown) => {
          reportMcpFailure('text-spill', error);
          return item;
        });
      });
      const value = { ...result.value, content: await Promise.all(content) };
      return { ...answer, result: { case: 'success', value } };
    },
  };
}
