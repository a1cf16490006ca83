const TYPEFACE_GATE = 'tamb_xvf_typeface';

/** Sets which fonts of `reset.css` the document wears: the app's own, unless the gate brings the others. */
export function applyTypeface(gates: Readonly<Record<string, boolean>> | undefined): void {
  const { dataset } = document.documentElement;
  if (gates?.[TYPEFACE_GATE]) dataset.typeface = 'xvf';
  else delete dataset.typeface;
}
