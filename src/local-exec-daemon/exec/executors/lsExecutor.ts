import type { Dirent } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import type { LsArgs } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';
import { ConfinementError, confineToLocalExecRoot } from '../../files/confine.ts';
import { type FileBounds, listConfinedFolder } from '../../files/openConfined.ts';
import { readApprovalGate, type ReadGateOptions } from '../../files/readGate.ts';
import type { Answer } from '../execManager.ts';
import type { DefaultIgnoreService } from '../ignoreService.ts';
import { BoundedOperationQueue } from '../operationQueue.ts';
import { refusalOf } from './refusal.ts';

const MOST_ENTRIES = 2000;

const lsAnswer = (result: Extract<Answer, { case: 'lsResult' }>['value']['result']): Answer => ({
  case: 'lsResult',
  value: { result },
});

export class LsExecutor {
  readonly #permissions: ReadGateOptions['permissions'];
  readonly #ignore: Pick<DefaultIgnoreService, 'isIgnoredByAny'>;
  readonly #bounds: FileBounds;
  /** A folder full of links mustn't keep all other file work waiting. */
  readonly #lookups = new BoundedOperationQueue();

  constructor(
    permissions: ReadGateOptions['permissions'],
    ignore: Pick<DefaultIgnoreService, 'isIgnoredByAny'>,
    bounds: FileBounds,
  ) {
    this.#permissions = permissions;
    this.#ignore = ignore;
    this.#bounds = bounds;
  }

  async execute({ path, toolCallId }: LsArgs): Promise<Answer> {
    const gate = await readApprovalGate(
      { kind: 'listing', path },
      { permissions: this.#permissions, toolCallId },
    );
    if (gate.kind !== 'proceed') return lsAnswer(refusalOf(gate));
    try {
      const found = (await listConfinedFolder(this.#bounds, path)).sort((one, other) =>
        one.name < other.name ? -1 : 1,
      );
      const listed = found.slice(0, MOST_ENTRIES);
      const described = await this.#lookups.enqueueList(listed, (entry) => this.#describe(path, entry));
      const entries = listed.flatMap((entry) => described.get(entry) ?? []);
      return lsAnswer({ case: 'success', value: { path, entries, truncated: found.length > listed.length } });
    } catch (error) {
      if (error instanceof ConfinementError) throw error;
      return lsAnswer({ case: 'error', value: { path, error: errorMessage(error) } });
    }
  }

  /** A link that leads out of the root is described by its name alone. */
  async #describe(folder: string, entry: Dirent) {
    const path = join(folder, entry.name);
    if (await this.#ignore.isIgnoredByAny(path)) return undefined;
    const target = entry.isSymbolicLink()
      ? await confineToLocalExecRoot(this.#bounds.root, path)
          .then((inside) => stat(inside))
          .catch(() => entry)
      : entry;
    return { name: entry.name, isDirectory: target.isDirectory() };
  }
}
