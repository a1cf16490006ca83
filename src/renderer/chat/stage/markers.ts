/** The attributes by which a stage finds its own parts, and those of the page around it. */
export const stageMarkers = {
  /** On the stage itself. */
  stage: 'data-stage',
  /** On each part of it that fades out. Without any, the stage fades as a whole. */
  layer: 'data-stage-layer',
  focusGuard: 'data-stage-focus-guard',
  scrim: 'data-stage-scrim',
  /** On what stays in use beside a stage. */
  companion: 'data-stage-companion',
  /** On what lies outside of `main` and is out of reach all the same, such as the sidebar. */
  outsideRegion: 'data-outside-stage',
} as const;
