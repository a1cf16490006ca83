import { randomBytes } from 'node:crypto';
import { chmod, mkdir, readdir, rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { lazy } from '../../foundation/lazy.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { ToolResult } from './callHelper.ts';

const KEEP_MS = DAY_MS;
const SCREENSHOT_NAME = /^computer-[0-9a-f]{16}\.(png|jpg|webp)$/;
const EXTENSIONS = new Map<unknown, string>([
  ['image/png', 'png'],
  ['image/jpeg', 'jpg'],
  ['image/webp', 'webp'],
]);

export function createScreenshotSaver(folder: string, onFailure: (text: string) => void) {
  const pruneOnce = lazy(async () => {
    try {
      for (const name of await readdir(folder)) {
        const path = join(folder, name);
        if (SCREENSHOT_NAME.test(name) && Date.now() - (await stat(path)).mtimeMs > KEEP_MS) await rm(path);
      }
    } catch (error) {
      onFailure(`Could not remove old screenshots (${errorLogTag(error)}).`);
    }
  });

  async function save(item: unknown): Promise<string | undefined> {
    if (!isUnknownRecord(item) || item.type !== 'image' || typeof item.data !== 'string') return undefined;
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await chmod(folder, 0o700);
      await pruneOnce();
      const path = join(
        folder,
        `computer-${randomBytes(8).toString('hex')}.${EXTENSIONS.get(item.mimeType) ?? 'png'}`,
      );
      await writeFile(path, Buffer.from(item.data, 'base64'), { mode: 0o600, flag: 'wx' });
      return path;
    } catch (error) {
      onFailure(`Could not save a screenshot (${errorLogTag(error)}).`);
      return undefined;
    }
  }

  return {
    async withSavedScreenshots(result: ToolResult): Promise<ToolResult> {
      if (!Array.isArray(result.content)) return result;
      const content: unknown[] = [];
      for (const item of result.content) {
        const path = await save(item);
        content.push(item, ...(path ? [{ type: 'text', text: `Screenshot saved to ${path}` }] : []));
      }
      return { ...result, content };
    },
  };
}
