/** Where a page shows its views. Each surface holds one at a time. */
export const VIEW_SURFACES = {
  workspace: { kind: 'single', viewIdPrefix: 'view' },
  overlay: { kind: 'single', viewIdPrefix: 'overlay' },
} as const;

/** A surface and an entrypoint, such as "workspace:library/pages". */
export const VIEW_ADDRESS = /^[a-z][a-z0-9-]{0,31}:[a-z0-9]+(?:-[a-z0-9]+)*(?:\/[a-z0-9]+(?:-[a-z0-9]+)*)*$/;
