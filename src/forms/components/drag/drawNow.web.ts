/** Draws what a change changes before anything else happens. */
export { flushSync as drawNow } from 'react-dom';
