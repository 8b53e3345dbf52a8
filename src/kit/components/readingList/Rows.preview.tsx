export { Rows } from './Rows.web';
