/** A surface and an entrypoint, such as "workspace:library/pages". */
export const VIEW_ADDRESS = /^[a-z][a-z0-9-]{0,31}:[a-z0-9]+(?:-[a-z0-9]+)*(?:\/[a-z0-9]+(?:-[a-z0-9]+)*)*$/;
