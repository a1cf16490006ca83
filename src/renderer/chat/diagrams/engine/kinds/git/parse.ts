import { createScanner, type Scanner } from '../../source/scanner.ts';
import { settingsOf } from '../../source/settings.ts';
import { readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';

export interface Commit {
  /** Empty when the author gave neither an id nor a message. */
  text: string;
  tags: string[];
  sort: 'normal' | 'reverse' | 'highlight' | 'merge' | 'cherry-pick';
  branch: string;
  /** The one on its own branch comes first. */
  parents: Commit[];
}

export interface GitGraph {
  direction: 'LR' | 'TB' | 'BT';
  /** In the order in which they are drawn. */
  branches: string[];
  /** The newest commit of each branch. */
  heads: ReadonlyMap<string, Commit>;
  commits: Commit[];
}

const ATTRIBUTE = /^(id|tag|type|msg|parent|order)\s*:\s*(?:"([^"]*)"|([^\s"]+))/;
const SORTS: Record<string, Commit['sort']> = {
  NORMAL: 'normal',
  REVERSE: 'reverse',
  HIGHLIGHT: 'highlight',
};

function takeAttributes(scanner: Scanner) {
  const tags: string[] = [];
  const values = new Map<string, string>();
  while (!scanner.isDone()) {
    const message = values.has('msg') ? undefined : scanner.take(/^"([^"]*)"/)?.[1];
    const [, key = 'msg', quoted, bare = ''] =
      message === undefined ? scanner.expect(ATTRIBUTE, 'an attribute') : ['', 'msg', message];
    if (key === 'tag') tags.push(quoted ?? bare);
    else values.set(key, quoted ?? bare);
  }
  return { tags, values };
}

export function parseGitGraph(source: DiagramSource): GitGraph {
  const { header, body } = readStatements(source, { pattern: /(?:"[^"]*"|[^;\n])+/g });
  const settings = settingsOf(source, 'gitGraph');
  const main = typeof settings.mainBranchName === 'string' ? settings.mainBranchName : 'main';
  const orders = new Map([[main, Number(settings.mainBranchOrder) || 0]]);
  const heads = new Map<string, Commit>();
  const byId = new Map<string, Commit>();
  const commits: Commit[] = [];
  let current = main;

  function add(text: string, id: string | undefined, commit: Omit<Commit, 'text' | 'branch'>): void {
    const added = { ...commit, text, branch: current };
    commits.push(added);
    heads.set(current, added);
    if (id) byId.set(id, added);
  }
  const headOf = (branch: string) => [heads.get(branch)].filter((commit) => commit !== undefined);

  function readCommand(scanner: Scanner): void {
    const [command = ''] = scanner.expect(
      /^(?:commit|branch|checkout|switch|merge|cherry-pick)(?![\w-])/,
      'a command',
    );
    const takeBranch = () => {
      const [, quoted, bare = ''] = scanner.expect(/^(?:"([^"]+)"|([^\s":]+))/, 'a branch');
      return quoted ?? bare;
    };
    const takeKnownBranch = () => {
      const error = scanner.expecting('a branch that exists');
      const branch = takeBranch();
      if (!orders.has(branch)) throw error;
      return branch;
    };

    if (command === 'checkout' || command === 'switch') current = takeKnownBranch();
    else if (command === 'branch') {
      const error = scanner.expecting('a new branch');
      const branch = takeBranch();
      if (orders.has(branch)) throw error;
      const order = takeAttributes(scanner).values.get('order');
      // Branches without an order come after the main branch, and before those with one.
      orders.set(branch, Number(order ?? orders.size / 10_000) || 0);
      for (const head of headOf(current)) heads.set(branch, head);
      current = branch;
    } else if (command === 'merge') {
      const error = scanner.expecting('another branch with commits of its own');
      const merged = heads.get(takeKnownBranch());
      const [head] = headOf(current);
      if (!head || !merged || merged === head) throw error;
      const { tags, values } = takeAttributes(scanner);
      const id = values.get('id');
      add(values.get('msg') ?? id ?? '', id, {
        tags,
        sort: SORTS[values.get('type') ?? ''] ?? 'merge',
        parents: [head, merged],
      });
    } else if (command === 'cherry-pick') {
      const error = scanner.expecting('the id of a commit on another branch');
      const { tags, values } = takeAttributes(scanner);
      const id = values.get('id') ?? '';
      const picked = byId.get(id);
      const parent = byId.get(values.get('parent') ?? '');
      const [head] = headOf(current);
      const needsParent = (picked?.parents.length ?? 0) > 1;
      if (!head || !picked || picked.branch === current) throw error;
      if (needsParent && !(parent && picked.parents.includes(parent)))
        throw scanner.expecting('the parent of the merge');
      add('', undefined, {
        tags: tags.length > 0 ? tags.filter(Boolean) : [`cherry-pick: ${id}`],
        sort: 'cherry-pick',
        parents: [head, picked],
      });
    } else {
      const { tags, values } = takeAttributes(scanner);
      const id = values.get('id');
      add(values.get('msg') ?? id ?? '', id, {
        tags,
        sort: SORTS[values.get('type') ?? ''] ?? 'normal',
        parents: headOf(current),
      });
    }
  }

  for (const statement of body) readCommand(createScanner(statement));
  const [, direction] = /\s(LR|TB|BT)\s*:?$/.exec(header.text) ?? [];
  return {
    direction: direction === 'TB' || direction === 'BT' ? direction : 'LR',
    branches: [...orders].sort(([, a], [, b]) => a - b).map(([branch]) => branch),
    heads,
    commits,
  };
}
