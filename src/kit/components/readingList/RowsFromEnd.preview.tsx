export { RowsFromEnd } from './RowsFromEnd.web';
