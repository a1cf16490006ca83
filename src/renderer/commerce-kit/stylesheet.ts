import commerceCss from './design/commerce.css?inline';

/** Each root brings it along, and the document keeps one. */
export const MIVREN_COMMERCE_STYLESHEET: string = commerceCss;
