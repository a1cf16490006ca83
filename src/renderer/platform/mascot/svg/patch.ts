import { attributeText, type SvgElement, svgNamespace } from './element.ts';

interface Drawn {
  root: Element;
  /** Tags and attribute names in document order: two drawings with the same list differ in values only. */
  names: readonly string[];
  slots: readonly Attr[];
  values: (string | number)[];
}

const drawnIn = new WeakMap<Element, Drawn>();

/** Shows a drawing in its host. A frame that only moves things writes only the attributes that changed. */
export function patchSvg(host: Element, tree: SvgElement): void {
  const names: string[] = [];
  const values: (string | number)[] = [];
  flatten(tree, names, values);

  const drawn = drawnIn.get(host);
  if (drawn && host.firstChild === drawn.root && isSame(names, drawn.names)) {
    drawn.slots.forEach((slot, index) => {
      const value = values[index] ?? '';
      if (value !== drawn.values[index]) slot.value = attributeText(value);
    });
    drawn.values = values;
    return;
  }

  const slots: Attr[] = [];
  const root = build(tree, host.ownerDocument, slots);
  host.replaceChildren(root);
  drawnIn.set(host, { root, names, slots, values });
}

function flatten(
  { tag, attributes, children }: SvgElement,
  names: string[],
  values: (string | number)[],
): void {
  names.push(tag);
  for (const name in attributes) {
    names.push(name);
    values.push(attributes[name] ?? '');
  }
  for (const child of children) flatten(child, names, values);
  names.push('/');
}

function isSame(names: readonly string[], others: readonly string[]): boolean {
  return names.length === others.length && names.every((name, index) => name === others[index]);
}

function build({ tag, attributes, children }: SvgElement, document: Document, slots: Attr[]): Element {
  const built = document.createElementNS(svgNamespace, tag);
  for (const name in attributes) {
    built.setAttribute(name, attributeText(attributes[name] ?? ''));
    const slot = built.getAttributeNode(name);
    if (slot) slots.push(slot);
  }
  for (const child of children) built.append(build(child, document, slots));
  return built;
}
