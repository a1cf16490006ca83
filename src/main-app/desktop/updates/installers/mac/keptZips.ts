import { randomUUID } from 'node:crypto';
import { copyFile, mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileAtomic } from '../../../../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../../../../foundation/errors/errorCause.ts';
import { reportDesktopEdgeFailure } from '../../../../../foundation/errors/edgeFailures.ts';
import { createTaskQueue } from '../../../../../foundation/tasks/taskQueue.ts';
import { nonEmptyText, textMatching } from '../../../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcLiteral,
  rpcObject,
  rpcOptional,
} from '../../../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../../../foundation/withoutAbsent.ts';
import { digestOfFile } from '../../download/resumableDownload.ts';
import { isReleaseVersion } from '../../versions.ts';

const recordRule = rpcObject({
  version: rpcLiteral(1),
  // Strict, since the file of this name is removed one day.
  fileName: textMatching('name of a kept zip', (name) => /^[0-9a-f-]{36}\.zip$/.test(name)),
  targetVersion: textMatching('version', isReleaseVersion),
  sha256: textMatching('SHA-256 digest', (digest) => /^[0-9a-f]{64}$/.test(digest)),
  releaseName: rpcOptional(nonEmptyText),
  pubDate: rpcOptional(nonEmptyText),
});

export interface KeptZip extends Omit<Checked<typeof recordRule>, 'version' | 'fileName'> {
  zipPath: string;
}

/** Keeps the update that the Mac's own updater was given last, in case it has to be given once more. */
export interface KeptZipStore {
  /** Never fails. */
  peek(): Promise<KeptZip | null>;
  /** Copies the file, and removes the one before. */
  keep(sourcePath: string, facts: Omit<KeptZip, 'zipPath'>): Promise<KeptZip>;
  verify(zip: KeptZip): Promise<boolean>;
  discard(zip: KeptZip): Promise<void>;
}

const RECORD = 'kept-update.json';

export function createKeptZipStore(folder: string): KeptZipStore {
  const recordPath = join(folder, RECORD);
  /** Each copy removes all others, also one that is still being made. */
  const copies = createTaskQueue();

  const peek = async (): Promise<KeptZip | null> => {
    try {
      const checked = recordRule.check(JSON.parse(await readFile(recordPath, 'utf8')), []);
      if (!checked.ok) throw new TypeError(`${checked.path.join('.')} must be ${checked.expected}`);
      const { version: _, fileName, ...facts } = checked.value;
      return { zipPath: join(folder, fileName), ...facts };
    } catch (error) {
      if (!isMissingPathError(error)) reportDesktopEdgeFailure('update', 'kept-zip', error);
      return null;
    }
  };

  return {
    peek,
    keep: (sourcePath, { targetVersion, sha256, releaseName, pubDate }) =>
      copies.run(async () => {
        await mkdir(folder, { recursive: true });
        const fileName = `${randomUUID()}.zip`;
        const zipPath = join(folder, fileName);
        const facts = withoutAbsent({ targetVersion, sha256, releaseName, pubDate });
        try {
          await copyFile(sourcePath, zipPath);
          await writeFileAtomic(recordPath, JSON.stringify({ version: 1, fileName, ...facts }));
        } catch (error) {
          await rm(zipPath, { force: true }).catch(() => {});
          throw error;
        }
        await removeOthers(folder, fileName).catch((error) =>
          reportDesktopEdgeFailure('update', 'kept-zip', error),
        );
        return { zipPath, ...facts };
      }),
    async verify({ zipPath, sha256 }) {
      try {
        return (await digestOfFile(zipPath)).digest === sha256;
      } catch (error) {
        if (isMissingPathError(error)) return false;
        throw error;
      }
    },
    async discard({ zipPath }) {
      if ((await peek())?.zipPath === zipPath) await rm(recordPath, { force: true });
      await rm(zipPath, { force: true });
    },
  };
}

async function removeOthers(folder: string, keptName: string): Promise<void> {
  for (const entry of await readdir(folder))
    if (entry !== keptName && entry !== RECORD)
      await rm(join(folder, entry), { recursive: true, force: true });
}
