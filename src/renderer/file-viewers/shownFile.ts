import type { FileKind } from '../../foundation/model/files/fileKinds.ts';
import type { FileTarget } from '../client/shellActions.ts';

export interface ShownFile extends FileTarget {
  name: string;
  kind: FileKind;
  onClose(): void;
}

export const nameOf = ({ path, name }: FileTarget): string => name ?? path.slice(path.lastIndexOf('/') + 1);
