import { allClients } from './clients';

/** Phones have all of their code from the beginning. A browser draws its first picture without the clients. */
export const clients = () => allClients;

export const bringClients = async (): Promise<void> => {};

/** For what begins by itself. What a person asks for may call the clients at any time. */
export const whenClientsAreHere = (work: () => void): void => work();
