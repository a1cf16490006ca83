import type { ScrollerCore } from '../core.ts';
import type { FrameResult } from '../frame/types.ts';
import { placeRowElement } from '../layout/placeRowElement.ts';
import { geometryRowById } from '../layout/rowGeometry.ts';
import { hasSiblingRemainder } from '../layout/rowParts.ts';
import type { RowMeasurementObserver } from './rowObserver.ts';

/** `border-box`: the element spans the whole row. `measured-part`: that part only. */
export type MeasurementBox = 'border-box' | 'measured-part';

export interface MeasurementSource {
  kind: MeasurementBox;
  element: HTMLElement;
}

type ElementRef = (element: HTMLElement | null) => void;

/** Either `row` on one element, or `outer` on the one that is placed and `measured` on the part inside it. */
export interface RowRefs {
  row: ElementRef;
  outer: ElementRef;
  measured: ElementRef;
}

export type RowElements = ReturnType<typeof createRowElements>;

/** The elements of the mounted rows. Refs run inside the host's commit, so they register and never publish. */
export function createRowElements(core: ScrollerCore, observer: RowMeasurementObserver) {
  const outer = new Map<string, HTMLElement>();
  const measurement = new Map<string, MeasurementSource>();
  const outerRowIdsByElement = new WeakMap<Element, string>();
  const measurementRowIdsByElement = new WeakMap<Element, string>();
  const boundaryStyledElements = new WeakSet<HTMLElement>();
  const refsByRowId = new Map<string, RowRefs>();
  const isKnown = (rowId: string) => core.model.modelsById.get(rowId) !== undefined;

  function claim(rowIds: WeakMap<Element, string>, element: Element, rowId: string) {
    const holder = rowIds.get(element);
    if (holder !== undefined)
      throw new RangeError(`the element of row "${rowId}" is registered for row "${holder}"`);
    rowIds.set(element, rowId);
  }

  function writeHeights(writes: FrameResult['rowHeightWrites']) {
    for (const { rowId, heightPx } of writes)
      outer.get(rowId)?.style.setProperty('min-height', `${heightPx}px`);
  }

  function setMeasurementElement(rowId: string, element: HTMLElement | null, box: MeasurementBox) {
    const old = measurement.get(rowId);
    if (old?.element === element && old.kind === box) return;
    if (old) {
      observer.unobserve(old.element);
      measurementRowIdsByElement.delete(old.element);
      measurement.delete(rowId);
    }
    if (!element || !isKnown(rowId)) return;
    claim(measurementRowIdsByElement, element, rowId);
    measurement.set(rowId, { kind: box, element });
    observer.observe(element);
  }

  function setOuterElement(rowId: string, element: HTMLElement | null) {
    const old = outer.get(rowId);
    if (old === element) return;
    if (old) outerRowIdsByElement.delete(old);
    outer.delete(rowId);
    if (!element || !isKnown(rowId)) return;
    claim(outerRowIdsByElement, element, rowId);
    outer.set(rowId, element);
    placeRowElement(core.snapshot, rowId, element, boundaryStyledElements);
    const row = geometryRowById(core.snapshot.geometry, rowId);
    if (row && hasSiblingRemainder(row)) writeHeights([row]);
  }

  function createRefs(rowId: string): RowRefs {
    return {
      row(element) {
        setOuterElement(rowId, element);
        setMeasurementElement(rowId, element, 'border-box');
      },
      outer: (element) => setOuterElement(rowId, element),
      measured: (element) => setMeasurementElement(rowId, element, 'measured-part'),
    };
  }

  return {
    outer: outer as ReadonlyMap<string, HTMLElement>,
    measurement: measurement as ReadonlyMap<string, MeasurementSource>,
    rowIdOf: (element: Element) => measurementRowIdsByElement.get(element),
    setMeasurementElement,
    setOuterElement,
    writeHeights,
    refsOf(rowId: string): RowRefs {
      const refs = refsByRowId.get(rowId) ?? createRefs(rowId);
      refsByRowId.set(rowId, refs);
      return refs;
    },
    placeAll() {
      for (const [rowId, element] of outer)
        placeRowElement(core.snapshot, rowId, element, boundaryStyledElements);
    },
    /** A new observation reports the height even when it hasn't changed. */
    observeAgain(rowIds: Iterable<string> = measurement.keys()) {
      for (const rowId of rowIds) {
        const element = measurement.get(rowId)?.element;
        if (!element) continue;
        observer.unobserve(element);
        observer.observe(element);
      }
    },
    pruneRowState() {
      for (const rowId of outer.keys()) if (!isKnown(rowId)) setOuterElement(rowId, null);
      for (const [rowId, { kind }] of measurement)
        if (!isKnown(rowId)) setMeasurementElement(rowId, null, kind);
      // Nobody holds the refs of a row outside the window.
      const mounted = new Set(core.snapshot.rows.map(({ rowId }) => rowId));
      for (const rowId of refsByRowId.keys()) if (!mounted.has(rowId)) refsByRowId.delete(rowId);
    },
  };
}
