import { type FileKind, fileKindOf } from '../../foundation/model/files/fileKinds.ts';
import type { FileTarget } from '../client/shellActions.ts';

export interface ShownFile extends FileTarget {
  name: string;
  kind: FileKind;
  onClose(): void;
}

export const nameOf = ({ path, name }: FileTarget): string => name ?? path.slice(path.lastIndexOf('/') + 1);

/** The name whose ending says what the file holds: a Bot may call the file just “Orders”. */
export const nameWithExtensionOf = ({ name, path }: ShownFile): string =>
  fileKindOf(name) === 'unknown' ? path : name;
