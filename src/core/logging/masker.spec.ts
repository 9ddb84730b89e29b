import { LoggerConfig } from './config';
import { mask, maskText } from './masker';

const JWT = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiJ1c2VyIn0.c2lnbmF0dXJl';
const FCM = `fL3x_Qw9:APA91b${'x1-_'.repeat(30)}`;

describe('masker', () => {
  const before = LoggerConfig.activeEnvironment;
  beforeEach(() => (LoggerConfig.activeEnvironment = 'develop'));
  afterEach(() => (LoggerConfig.activeEnvironment = before));

  it.each([
    ['a reset link', 'https://app.example.org/reset-password?token=s3cret', '/reset-password?token=[TOKEN]'],
    ['a sign-up link', '/signup?token=s3cret&facilityId=7', '/signup?token=[TOKEN]&facilityId=7'],
    [
      'a link inside a link',
      '/login?back=%2Fdocuments-portal%3Ftoken%3Ds3cret%26page%3D2',
      'token%3D[TOKEN]%26page%3D2',
    ],
    ['an access token in a sentence', `Bearer ${JWT} was refused`, 'Bearer [TOKEN] was refused'],
    ['a push token', `registered as ${FCM}`, 'registered as [TOKEN]'],
    [
      'our signed files',
      `see https://h.org/files/${'s3cret'.repeat(9)}/mar.pdf`,
      'https://h.org/files/[TOKEN]/mar.pdf',
    ],
    ['signed files elsewhere', 'https://s.org/a.png?X-Amz-Signature=s3cret&X-Amz-Date=1', '[TOKEN]&X-Amz-Date=1'],
    [
      'a drawn signature',
      'saved <img src="data:image/png;base64,s3cret+/=="> twice',
      '<img src="[FILE image/png]"> twice',
    ],
    ['JSON', '{"query":{"newPassword":"s3cret with \\" and spaces"}}', '{"query":{"newPassword":"[PASSWORD]"}}'],
    ['JSON in a sentence', 'sent {"password":"s3c\\"ret s3cret","id":3}', 'sent {"password":"[TOKEN]","id":3}'],
    ['JSON in JSON', 'sent {\\"resetToken\\":\\"s3cret s3cret\\"}', 'sent {\\"resetToken\\":\\"[TOKEN]\\"}'],
  ])('hides the secret of %s and keeps the rest', (_what, text, expected) => {
    const masked = maskText(text);
    expect(masked).toContain(expected);
    expect(masked).not.toMatch(/s3c|APA91b|eyJ/);
  });

  it('leaves ordinary texts alone', () => {
    for (const text of [
      'Missing token',
      'design=flat&page=2',
      '[Residents List Page] Load Residents',
      '/files/',
      '{oops',
    ])
      expect(maskText(text)).toBe(text);
  });

  it('hides secret fields everywhere, personal ones in production', () => {
    const formData = { diagnoses: 'Diabetes' };
    const data = { list: [{ FCM_TOKEN: 'a', oldPassword: 'b', formData, firstName: 'Ann', lastName: null, id: 7 }] };
    const secret = { FCM_TOKEN: '[TOKEN]', oldPassword: '[PASSWORD]', formData: '[FORMDATA]', lastName: null, id: 7 };
    expect(mask(data)).toEqual({ list: [{ ...secret, firstName: 'Ann' }] });
    LoggerConfig.activeEnvironment = 'production';
    expect(mask(data)).toEqual({ list: [{ ...secret, firstName: '[NAME]' }] });
    expect(mask('{"firstName":"Ann"}')).toBe('{"firstName":"[NAME]"}');
  });

  it('needs no more than moments for a long text', () => {
    const start = performance.now();
    for (const part of ['a', 'ey', '\\', '"', 'data:', '/files/', 'token=']) maskText(part.repeat(100_000));
    expect(performance.now() - start).toBeLessThan(2000);
  });
});
