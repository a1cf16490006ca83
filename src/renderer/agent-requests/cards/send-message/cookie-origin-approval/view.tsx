export { CookieApprovalEntry as default } from '../../../cookies/CookieOriginApprovalCard.tsx';
