import type { Nodes } from 'hast';
import { type Components, toJsxRuntime } from 'hast-util-to-jsx-runtime';
import { cloneElement, type ReactElement } from 'react';
import { Fragment, jsx, jsxs } from 'react/jsx-runtime';

export function elementOfTree(tree: Nodes, components: Partial<Components>, key?: string): ReactElement {
  const element: ReactElement = toJsxRuntime(tree, { Fragment, jsx, jsxs, components, passNode: true });
  return key === undefined ? element : cloneElement(element, { key });
}
