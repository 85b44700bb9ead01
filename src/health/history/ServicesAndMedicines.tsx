import { type LearnerHealthBundle, serviceResults } from '../records';
import { formatHealthDate } from '../texts';

/** What else the clinic has done for the learner this year. */
export const ServicesAndMedicines = ({ bundle }: { bundle: LearnerHealthBundle }) => (
  <div className="health-history__clinic">
    <section>
      <h3>Health services</h3>
      {bundle.services.length === 0 && <p>No service record.</p>}
      <ul>
        {bundle.services.map(({ id, category_name, service_date, result }) => (
          <li key={id}>
            <strong>{category_name}</strong>
            <small>
              {formatHealthDate(service_date)} · {serviceResults.find(({ value }) => value === result)?.label}
            </small>
          </li>
        ))}
      </ul>
    </section>
    <section>
      <h3>Medicine history</h3>
      {bundle.medicines.length === 0 && <p>No medicine dispensed.</p>}
      <ul>
        {bundle.medicines.map(
          ({ id, medicine_name, quantity, unit, transaction_at, dosage_instructions, recorded_by }) => (
            <li key={id}>
              <strong>
                {medicine_name} · {quantity} {unit}
              </strong>
              <small>
                {[formatHealthDate(transaction_at), dosage_instructions || 'No dosage note', recorded_by]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </li>
          ),
        )}
      </ul>
    </section>
  </div>
);
