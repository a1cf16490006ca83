import { spawnSync } from 'node:child_process';
import { renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { Problem } from '../system/problem.ts';
import { buildFolder, root } from './root.ts';
import { isUpToDate, keepStamp, stampOf } from './stamp.ts';

const generated = join(root, 'src/proto/duzaziru');

/** Generates the backend schema's code when a `.proto` file changed since the last time. */
export function generateSchema(): void {
  const stamp = stampOf(['proto', 'buf.gen.yaml', 'package-lock.json']);
  if (isUpToDate('schema', stamp, generated)) return;
  const fresh = join(buildFolder, 'schema');
  const run = spawnSync('buf', ['generate', '--output', fresh], { cwd: root, encoding: 'utf8' });
  if (run.status !== 0) throw new Problem(`The schema in proto/ has a fault:\n${run.stderr || run.error}`);
  rmSync(generated, { recursive: true, force: true });
  renameSync(join(fresh, 'src/proto/duzaziru'), generated);
  keepStamp('schema', stamp);
}
