/**
 * The folders that no Bot may touch, whatever the user allows: the app's own data. They hold the credentials, and the
 * consent itself. File requests are refused there, and confined commands don't see them.
 */
export const privateFoldersOf = ({
  userData,
  stateFolder = userData,
}: {
  userData: string;
  stateFolder?: string;
}): readonly string[] => [userData, stateFolder];
