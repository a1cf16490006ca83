import { stageMarkers } from './markers.ts';

/**
 * Puts everything around the stage out of reach, including what is added later. Returns a function that undoes that.
 */
export function inertOutsideStage(stage: HTMLElement): () => void {
  const undoSteps: (() => void)[] = [];

  const mark = (node: Node) => {
    if (!(node instanceof Element) || node.contains(stage)) return;
    if (node.hasAttribute('inert') || node.hasAttribute(stageMarkers.companion)) return;
    // The scrim is the stage's own, and has to take clicks also when the body is marked.
    if (node.hasAttribute(stageMarkers.scrim)) return;
    node.setAttribute('inert', '');
    undoSteps.push(() => node.removeAttribute('inert'));
  };

  for (const container of containersAround(stage)) {
    const tabIndex = container.getAttribute('tabindex');
    if (tabIndex !== null && container.tabIndex >= 0) {
      container.setAttribute('tabindex', '-1');
      undoSteps.push(() => container.setAttribute('tabindex', tabIndex));
    }
    for (const child of container.children) mark(child);
    const additions = new MutationObserver((changes) => {
      for (const { addedNodes } of changes) addedNodes.forEach(mark);
    });
    additions.observe(container, { childList: true });
    undoSteps.push(() => additions.disconnect());
  }
  stage.ownerDocument.querySelectorAll(`[${stageMarkers.outsideRegion}]`).forEach(mark);

  return () => {
    for (const undo of undoSteps.splice(0).reverse()) undo();
  };
}

/**
 * The stage's ancestors, whose other children lie outside it: from `main` down, or else from an outer stage, or from
 * the body for a stage in a dialog. All around an outer stage is out of reach already, and what opens over both must
 * not be.
 */
function containersAround(stage: HTMLElement): HTMLElement[] {
  const { parentElement: parent, ownerDocument: page } = stage;
  const boundary =
    parent?.closest('main') ??
    parent?.closest(`[${stageMarkers.stage}]`) ??
    (parent?.closest('[aria-modal="true"]') && page.body);
  if (!boundary) return [...page.querySelectorAll('main')];
  const path: HTMLElement[] = [];
  for (let element = parent; element && boundary.contains(element); element = element.parentElement)
    path.unshift(element);
  return path;
}
