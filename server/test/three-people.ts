import { startServer, type Client } from './client.ts';

/** A server with the administrator, a caregiver and the medication manager signed in, and someone to care for. */
export async function threePeople() {
  const server = await startServer();
  const [admin, dana, amara] = (await server.signedIn('admin', 'caregiver', 'medications')) as [Client, Client, Client];
  const residentId: string = (await admin.find('residents', { firstName: 'Ines' })).data[0].id;
  const staff: any[] = (await admin.find('facility-users')).data;
  const people = Object.fromEntries(staff.map(({ firstName, id }) => [firstName.toLowerCase(), id]));
  return { server, admin, dana, amara, residentId, people };
}
