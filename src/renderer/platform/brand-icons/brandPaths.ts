import paths from './brandPaths.txt?raw';

/** The drawings of brands by their ids, in a box of 24 units. */
export const brandPaths: ReadonlyMap<string, string> = new Map(
  paths
    .trim()
    .split('\n')
    .map((line): [string, string] => {
      const end = line.indexOf(' ');
      return [line.slice(0, end), line.slice(end + 1)];
    }),
);
