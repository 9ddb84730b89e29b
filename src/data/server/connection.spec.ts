import { TestBed } from '@angular/core/testing';
import { startApp, startLocalServer } from '../testing/local-server';
import { ApiClientService } from './api-client.service';

it('a change of facility that meets a broken line, or is refused, signs nobody out', async () => {
  const server = await startLocalServer();
  await startApp(server.address, 'caregiver@example.org', {});
  const client = TestBed.inject(ApiClientService);
  const rooms = () => client.service('rooms').find() as Promise<{ data: { facilityId: string }[] }>;
  const facilities = (await client.service('facilities').find()) as { data?: { id: string }[] };
  const [{ facilityId: here }] = (await rooms()).data as [{ facilityId: string }];
  const other = facilities.data!.find(({ id }) => id !== here)!.id;
  const switchTo = (facilityId: string) =>
    client.authenticate({ description: 'authenticateFacilityChange', facilityId });

  await fetch(`${server.address}/test/cut`, { method: 'POST' });
  await vi.waitFor(() => expect(client.online()).toBe(false));
  expect((await switchTo(other)).facilityUser.facilityId).toBe(other);

  await expect(switchTo('00000000-0000-4000-8000-000000000000')).rejects.toMatchObject({ code: 403 });
  expect(client.signedIn()).toBe(true);
  expect((await rooms()).data[0]!.facilityId).toBe(other);
  TestBed.resetTestingModule();
  server.stop();
}, 60_000);
