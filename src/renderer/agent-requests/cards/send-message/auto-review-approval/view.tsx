export { ApprovalStack as default } from '../../../auto-review/ApprovalStack.tsx';
