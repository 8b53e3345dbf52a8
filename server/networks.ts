import type { IncomingMessage } from 'node:http';
import { isIPv6 } from 'node:net';
import { askerIn } from './store/FairLine';

/** Sent from this machine itself, by a program here or a proxy. */
export const isFromLoopback = ({ socket }: Pick<IncomingMessage, 'socket'>): boolean =>
  /^(127\.|::1$|::ffff:127\.)/.test(socket.remoteAddress ?? '');

/** From where somebody asks: an address, or all that one customer's line has. */
export function networkOf(request: Pick<IncomingMessage, 'socket' | 'headers'>): string {
  // Only a proxy on this machine is believed; what stands last in the list is what it saw itself.
  const forwarded = isFromLoopback(request) ? String(request.headers['x-forwarded-for'] ?? '') : '';
  const seenByProxy = forwarded.slice(forwarded.lastIndexOf(',') + 1).trim();
  const address = seenByProxy || (request.socket.remoteAddress ?? '');
  return isIPv6(address) ? firstHalf(address) : address;
}

/** Of the newer kind, all that a provider gives to one customer at most. */
export const neighbourhoodOf = (network: string): string => network.split(':').slice(0, 3).join(':');

export const customerOf = (request: Pick<IncomingMessage, 'socket' | 'headers'>): string =>
  neighbourhoodOf(networkOf(request));

/** For what anybody may ask for, or as long as nobody knows who asks: all in a network stand in one line. */
export const visitorOf = (request: IncomingMessage): string => `visitor ${customerOf(request)}`;

const people = new WeakMap<IncomingMessage, string>();

/** Who has signed in, as soon as that was checked. */
export const notePerson = (request: IncomingMessage, uid = ''): void => void people.set(request, uid);

export const hasPerson = (request: IncomingMessage): boolean => !!people.get(request);

/** For whom lines are fair. */
export const askerOf = (request: IncomingMessage): string => askerIn(customerOf(request), people.get(request));

/** The other half is for whoever has the network to choose, as often as they like. */
function firstHalf(address: string): string {
  const older = /^::ffff:([\d.]+)$/i.exec(address)?.[1];
  if (older) return older;
  const [start = '', end] = address.split('::').map((part) => part.split(':'));
  const zeros = end ? new Array(8 - start.length - end.length).fill('0') : [];
  return [...start, ...zeros, ...(end ?? [])]
    .slice(0, 4)
    .map((part) => Number.parseInt(part || '0', 16))
    .join(':');
}
