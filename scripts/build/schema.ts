import { spawnSync } from 'node:child_process';
import { existsSync, globSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { Problem } from '../system/problem.ts';
import { buildFolder, root } from './root.ts';
import { isUpToDate, keepStamp, stampOf } from './stamp.ts';

const GENERATED = 'src/proto';
/** A folder for each package; what lies beside them is written by hand. */
const GENERATED_FILES = '*/**/*.{js,ts}';

/** Generates the backend schema's code when a `.proto` file changed since the last time. */
export function generateSchema(): void {
  const stamp = stampOf(['proto', 'buf.gen.yaml', 'package-lock.json']);
  if (isUpToDate('schema', stamp, join(root, GENERATED))) return;
  const fresh = join(buildFolder, `schema-${process.pid}`);
  try {
    // A script that no npm command started has a path without the packages' programs.
    const PATH = [join(root, 'node_modules/.bin'), process.env.PATH].join(delimiter);
    const run = spawnSync('buf', ['generate', '--output', fresh], {
      cwd: root,
      env: { ...process.env, PATH },
      encoding: 'utf8',
    });
    if (run.status !== 0)
      throw new Problem(`The schema in proto/ couldn’t be compiled:\n${run.stderr || run.error}`);
    replaceFiles(join(fresh, GENERATED), join(root, GENERATED));
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
  keepStamp('schema', stamp);
}

/** File by file, so that a build or a test that runs meanwhile misses none. */
function replaceFiles(from: string, to: string): void {
  const files = globSync(GENERATED_FILES, { cwd: from });
  for (const file of files) {
    const [source, target] = [join(from, file), join(to, file)];
    if (existsSync(target) && readFileSync(target).equals(readFileSync(source))) continue;
    mkdirSync(dirname(target), { recursive: true });
    renameSync(source, target);
  }
  for (const file of globSync(GENERATED_FILES, { cwd: to }))
    if (!files.includes(file)) rmSync(join(to, file), { force: true });
}
