/** The attributes by which a stage finds its own parts, and those of the page around it. */
export const stageMarkers = {
  stage: 'data-stage',
  /** Marks each part of the stage that fades out. Without any, the stage fades as a whole. */
  layer: 'data-stage-layer',
  focusGuard: 'data-stage-focus-guard',
  scrim: 'data-stage-scrim',
  /** Marks what stays in use beside a stage. */
  companion: 'data-stage-companion',
  /** Marks what the page has only lent to a stage. It stays in use while the stage leaves. */
  lent: 'data-stage-lent',
  /** Marks what lies outside of `main` and is out of reach all the same, such as the sidebar. */
  outsideRegion: 'data-outside-stage',
  /**
   * Marks a box that shows the same thing in a card and in its stage. The stage's content grows from one to the other.
   */
  anchor: 'data-stage-anchor',
  /** Marks a strip that scrolls sideways, in the card and on the stage. */
  strip: 'data-stage-strip',
  /** Marks a control that both the card and the stage have. It moves from one to the other. */
  rider: 'data-stage-rider',
  mirrors: 'data-stage-mirrors',
  cover: 'data-stage-cover',
} as const;
