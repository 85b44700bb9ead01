/*
 * Shows a card of outside references, each a link that opens in a new tab with its use written
 * beside it. The name serves as React key, link text and data-document-title, so two entries must
 * not share one.
 */
import { Card } from '@/app/ui/Card';
import { developmentPlan, qualityModel, zeroTrustGuide } from './officialAddresses';

/**
 * An entry without viewer spreads undefined into its link, which adds no attribute. Of these
 * links, just the second carries data-document-url, with the same address as its href.
 */
const references = [
  {
    name: 'ISO/IEC 25010:2023',
    url: qualityModel,
    use: 'current SQuaRE product-quality model for specifying, measuring, and evaluating ICT and software quality.',
  },
  {
    name: 'Morvad Q-BEDP 2025–2035',
    url: developmentPlan,
    use: 'evidence-informed, locally responsive policy and reform framing.',
    // Visitors without an account get official documents only.
    viewer: { 'data-document-url': developmentPlan },
  },
  {
    name: 'NIST SP 800-207',
    url: zeroTrustGuide,
    use: 'identity- and resource-focused zero-trust access-control guidance.',
  },
];

export function StandardsReferences() {
  return (
    <Card title="Current quality, policy, and access-control references">
      <p>
        Nimbra uses these references as design and evaluation context; they do not replace controlling Morvad
        issuances, privacy law, or authorized school policy.
      </p>
      <ul>
        {references.map(({ name, url, use, viewer }) => (
          <li key={name}>
            <a href={url} target="_blank" rel="noreferrer" data-document-title={name} {...viewer}>
              {name}
            </a>{' '}
            — {use}
          </li>
        ))}
      </ul>
    </Card>
  );
}
