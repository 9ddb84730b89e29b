import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startServer, type Client } from '../test/client.ts';

test('an incident report keeps its residents and is emailed to the agency', async (context) => {
  const server = await startServer({ TEST_SWITCHES: 'on' });
  context.after(() => server.stop());
  const [admin, manager] = (await server.signedIn('admin', 'medications')) as [Client, Client];
  const [a, b, c] = (await admin.find('residents')).data.map(({ id }: any) => id);
  const save = (id: string | null, residents: string[], isSent: boolean, client = admin) => {
    const query = { $relations: { residents }, $actions: [{ submitToLicensing: isSent }] };
    const report = { summary: 'Fall', description: 'In the hall' };
    return id ? client.patch('incident-reports', id, report, query) : client.create('incident-reports', report, query);
  };
  const { id, status, recordedBy, submittedAt } = await save(null, [a, b], false);
  assert.deepEqual([status, !!recordedBy, submittedAt], ['new', true, null]);
  assert.ok((await save(id, [c, b], true)).submittedAt);
  const { data: links } = await admin.find('incident-report-residents', { incidentReportId: id });
  assert.deepEqual(
    links.map(({ residentId }: any) => residentId),
    [b, c],
  );
  const [email] = (await (await server.fetch('/test/outbox', { method: 'POST' })).json()) as any[];
  assert.deepEqual([email.to, email.subject], ['incidents@example.org', 'Incident report: Fall']);

  const [role] = (await admin.find('roles', { name: 'Medication manager' })).data;
  const right = { roleId: role.id, permissionId: 'document.settings.shareWithAgencies' };
  await admin.remove('role-permissions', null, right);
  await assert.rejects(save(id, [a], true, manager), { code: 403 });
  assert.equal((await admin.find('incident-report-residents', { incidentReportId: id })).total, 2, 'nothing by halves');
});
