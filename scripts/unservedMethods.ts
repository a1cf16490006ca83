import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { mainRpcEdge } from '../src/contracts/host/mainEdge.ts';
import { root } from './build/root.ts';

/** Lower it with each area that joins. At zero, this file has done its work. */
const MOST_UNSERVED = 301;

/** The methods that pages can call and that stand in no area's handlers. */
function findUnservedMethods(): string[] {
  const folder = join(root, 'src/main-app');
  const files = globSync('**/{area,*Handlers,reportEvents}.ts', { cwd: folder });
  const handlers = files.map((file) => readFileSync(join(folder, file), 'utf8')).join('\n');
  return Object.keys(mainRpcEdge.methods).filter(
    (method) => !new RegExp(`[{,]\\s*(?://.*\\s+)*(?:async )?${method}\\s*[:(,]`).test(handlers),
  );
}

/** Says how many are left, and refuses more than there were. */
export function checkUnservedMethods(): boolean {
  const { length } = findUnservedMethods();
  const isFine = length <= MOST_UNSERVED;
  console.log(
    `main edge: ${length} methods to serve${isFine ? '' : `, more than the ${MOST_UNSERVED} before`}`,
  );
  return isFine;
}
