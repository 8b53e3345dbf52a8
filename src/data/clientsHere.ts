import { allClients } from './clients';

/** Phones have all of their code from the beginning. A browser draws its first picture without the clients. */
export const clients = () => allClients;

export const bringClients = async (): Promise<void> => {};

/** For what begins by itself. */
export const whenClientsAreHere = (work: () => void): void => work();
