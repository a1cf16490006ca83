/** A surface, a route or a parameter is declared wrongly; the app must not start with it. */
export class DeepLinkDeclarationError extends Error {
  override readonly name = 'DeepLinkDeclarationError';
}

/** Thrown when no link can be made of what was given. */
export class DeepLinkBuildError extends Error {
  override readonly name = 'DeepLinkBuildError';
}
