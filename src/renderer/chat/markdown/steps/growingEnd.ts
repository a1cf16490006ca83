import type { Root } from 'hast';
import { contentOf, elementOf, type TreeParent } from './treeWalk.ts';

const LAST_WORDS = /(?:\S+\s+){0,2}\S*$/;
const MOST_FRESH_CHARACTERS = 32;

/** Elements that draw their text themselves, so it can't be split. */
const closedTags = /^(?:a|code|table|tamb-.*)$/;

/** Marks where a text grows: its newest words, which look like ink that dries, or its open code. */
export function markGrowingEnd(tree: Root, isInCode: boolean): void {
  let parent: TreeParent = tree;
  let last = contentOf(parent).at(-1);
  while (last?.type === 'element' && !closedTags.test(last.tagName)) {
    if (last.tagName === 'pre' && last.data?.context) last.data.context.isGrowing = isInCode;
    parent = last;
    last = last.children.at(-1);
  }
  if (last?.type !== 'text') return;
  const [fresh = ''] = LAST_WORDS.exec(last.value.slice(-MOST_FRESH_CHARACTERS)) ?? [];
  // Without a blank before them, the cut might part a character or a joined script.
  if (fresh === '' || fresh.length === MOST_FRESH_CHARACTERS) return;
  last.value = last.value.slice(0, -fresh.length);
  parent.children.push(elementOf('span', { className: ['tamb-fresh'] }, [{ type: 'text', value: fresh }]));
}
