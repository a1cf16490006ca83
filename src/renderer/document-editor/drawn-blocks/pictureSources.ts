import { createContext, useContext } from 'react';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { type DocumentMedia, resolveSource } from '../markdown/image.ts';

/** The pictures that lie beside the document, for blocks that name one. */
export const PictureSources = createContext<CellView<DocumentMedia>>(
  createCell<DocumentMedia>({ status: 'ready', urls: new Map() }),
);

/** The address to load. Empty for a picture that may not be shown, or isn't there yet. */
export function usePictureSource(source = ''): string {
  return resolveSource(source, useStore(useContext(PictureSources)));
}
