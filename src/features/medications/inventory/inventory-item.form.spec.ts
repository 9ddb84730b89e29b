import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { VrmInventoryItemFormPage } from './inventory-item.form';

afterEach(() => document.body.replaceChildren());

it('starts the first package with who prescribed the medication, even if they care for other residents only', async () => {
  const { server } = startForms();
  const medication = { id: 'm1', batchId: 'b1', residentId: 'r1', formId: 'tablet', medicalProfessionalId: 'p1' };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication });
  const asked = server.calls.find(({ path }) => path === 'medical-professionals')!;
  await asked.answer({ id: 'p1', firstName: 'June', lastName: 'Adler' });
  await screen.stable();
  expect(screen.field('Prescriber').textContent).toContain('June Adler');
});
