/** A still picture of the stage, made of elements. */
export interface StageCopy {
  root: HTMLElement;
  /** The copied elements in document order, the root first. */
  elements: readonly Element[];
  scrolls: readonly { element: Element; top: number; left: number }[];
  /** Times of running animations, by the index of their element. */
  animationTimes: ReadonlyMap<number, CSSNumberish>;
}

const MOST_ELEMENTS = 6000;
/** A copy of these would load or run again. */
const NO_COPY = 'object, embed, [data-no-stage-copy]';
/** Find, selection, labels and radio groups must not see two of anything. */
const REMOVED_ATTRIBUTES = ['id', 'name', 'autofocus', 'data-row-key', 'data-row-id'];

/** Null for a stage that is too large or can't be copied. */
export function copyTranscriptStage(stage: HTMLElement): StageCopy | null {
  const sources = [stage, ...stage.querySelectorAll('*')];
  if (sources.length > MOST_ELEMENTS || stage.querySelector(NO_COPY)) return null;
  const root = stage.cloneNode(true);
  if (!(root instanceof HTMLElement)) throw new TypeError('the transcript stage copy is not an element');

  const elements = [root, ...root.querySelectorAll('*')].map((clone, index) =>
    freeze(clone, sources[index]!),
  );
  const scrolls = sources.flatMap(({ scrollTop: top, scrollLeft: left }, index) =>
    top === 0 && left === 0 ? [] : [{ element: elements[index]!, top, left }],
  );
  const animationTimes = new Map<number, CSSNumberish>();
  for (const animation of stage.getAnimations({ subtree: true })) {
    const index = indexOfTarget(animation, sources);
    if (index !== -1 && animation.playState === 'running' && animation.currentTime !== null)
      animationTimes.set(index, animation.currentTime);
  }
  root.removeAttribute('aria-busy');
  Object.assign(root.style, { position: 'absolute', inset: '0' });
  return { root, elements, scrolls, animationTimes };
}

export function installStageCopy(frame: HTMLElement, copy: StageCopy): void {
  frame.replaceChildren(copy.root);
  for (const { element, top, left } of copy.scrolls) element.scrollTo({ top, left, behavior: 'instant' });
  for (const animation of copy.root.getAnimations({ subtree: true })) {
    const time = copy.animationTimes.get(indexOfTarget(animation, copy.elements));
    if (time !== undefined) animation.currentTime = time;
    if (time === undefined && Number.isFinite(animation.effect?.getComputedTiming().endTime))
      animation.finish();
    else animation.pause();
  }
}

const indexOfTarget = ({ effect }: Animation, elements: readonly Element[]) =>
  effect instanceof KeyframeEffect && effect.target ? elements.indexOf(effect.target) : -1;

/** Gives the element that stands for the source in the copy. */
function freeze(clone: Element, source: Element): Element {
  // Gradients and masks are found by their ids.
  if (clone instanceof HTMLElement) for (const name of REMOVED_ATTRIBUTES) clone.removeAttribute(name);
  if (clone instanceof HTMLElement && source.hasAttribute('popover')) {
    clone.removeAttribute('popover');
    clone.style.display = 'none';
  }
  if (source instanceof HTMLCanvasElement && clone instanceof HTMLCanvasElement) draw(source, clone);
  if (source instanceof HTMLInputElement && clone instanceof HTMLInputElement) {
    if (source.type !== 'file') clone.value = source.value;
    clone.checked = source.checked;
  }
  if (source instanceof HTMLTextAreaElement && clone instanceof HTMLTextAreaElement)
    clone.value = source.value;

  const standIn = standInFor(source);
  if (standIn) clone.replaceWith(standIn);
  return standIn ?? clone;
}

function standInFor(source: Element): HTMLElement | null {
  if (source instanceof HTMLVideoElement) {
    const { videoWidth: width, videoHeight: height, className } = source;
    const canvas = Object.assign(document.createElement('canvas'), { width, height, className });
    draw(source, canvas);
    return sizedLike(source, canvas);
  }
  const isLive = source instanceof HTMLIFrameElement || source instanceof HTMLAudioElement;
  return isLive ? sizedLike(source, document.createElement('div')) : null;
}

function sizedLike(source: HTMLElement, standIn: HTMLElement): HTMLElement {
  const { offsetWidth, offsetHeight } = source;
  Object.assign(standIn.style, { display: 'block', width: `${offsetWidth}px`, height: `${offsetHeight}px` });
  return standIn;
}

function draw(source: CanvasImageSource, canvas: HTMLCanvasElement): void {
  // Drawing from a canvas without pixels throws.
  if (canvas.width > 0 && canvas.height > 0) canvas.getContext('2d')?.drawImage(source, 0, 0);
}
