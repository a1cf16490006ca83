import { createKeyedTtlPolicy } from '../../../foundation/timing/keyedTtl.ts';

/** While files are over the page, drag events come many times a second. */
const SILENCE_MS = 500;

const carriesFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files') === true;

/** Takes files that are dropped anywhere on the page. */
export function takeDroppedFiles(root: HTMLElement, take: (files: readonly File[]) => void): void {
  const idle = createKeyedTtlPolicy({ name: 'desktop-mount-drop-hover-idle', ttlMs: SILENCE_MS });
  let depth = 0;
  const clear = () => {
    depth = 0;
    delete root.dataset.dropTarget;
  };
  const accepts = (target: EventTarget | null) => target instanceof Element && root.contains(target);
  const hover = (event: DragEvent) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    const isAccepted = accepts(event.target);
    event.dataTransfer!.dropEffect = isAccepted ? 'copy' : 'none';
    if (isAccepted) root.dataset.dropTarget = 'true';
    else delete root.dataset.dropTarget;
    idle.arm('drop-hover', clear);
  };

  document.addEventListener('dragenter', (event) => {
    if (carriesFiles(event)) depth += 1;
    hover(event);
  });
  document.addEventListener('dragover', hover);
  document.addEventListener('dragleave', (event) => {
    if (!carriesFiles(event)) return;
    depth = Math.max(0, depth - 1);
    if (depth === 0) clear();
  });
  document.addEventListener('drop', (event) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    clear();
    if (accepts(event.target)) take([...event.dataTransfer!.files]);
  });
  document.addEventListener('dragend', clear);
  document.addEventListener('keydown', ({ key }) => key === 'Escape' && clear());
}
