// The simulated phone puts its own network in first: a line that can be cut.
import '@/device';

export { leaveSocketToOthers } from './wholeLetterSocket';
