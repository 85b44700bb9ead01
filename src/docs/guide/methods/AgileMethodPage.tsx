/*
 * Lays out the page on the Agile way of working: the chosen model, the numbered stages of the
 * cycle, the modules by area, questions with answers, and the release gate. Stages and questions
 * come from agileTexts and the areas from the module catalogue, so a module added there appears
 * here without a change to this page. There is no state and no role filter: the whole catalogue is
 * listed.
 */
import { CircleCheck, CircleQuestionMark, Repeat, Shield } from 'lucide-react';
import { moduleCatalogue } from '../catalogue/moduleCatalogue';
import { agileCycleStages, agileQuestions } from './agileTexts';
import { MethodHeading, MethodPanel } from './MethodPanel';
import './methods.css';

/**
 * Stage numbers come from the position, padded to two digits: index 0 gives 01, index 9 gives 10.
 * Stage names and questions double as React keys, so each must be unique in its list. The answers
 * fold by the browser's own details element, which is why no open state is kept.
 */
export const AgileMethodPage = () => (
  <div className="method-page">
    <MethodPanel icon={Repeat} eyebrow="Chosen delivery model" title="Agile with controlled release gates">
      The system grows in small increments that can be reviewed, while privacy, policy, data integrity,
      regression testing, signed Android packaging and production validation stay mandatory.
    </MethodPanel>
    <section aria-label="Nimbra Agile cycle">
      <ol className="agile-cycle">
        {agileCycleStages.map(([name, text], index) => (
          <li key={name}>
            <span>{String(index + 1).padStart(2, '0')}</span>
            <h3>{name}</h3>
            <p>{text}</p>
          </li>
        ))}
      </ol>
    </section>
    <section>
      <MethodHeading eyebrow="Every system function" title="How the modules enter Agile delivery">
        Each operational area supplies stories for the backlog, and every module named here is designed,
        secured, tested, reviewed and released through the same cycle.
      </MethodHeading>
      <div className="agile-areas">
        {moduleCatalogue.map((area) => (
          <section key={area.id}>
            <h3>{area.title}</h3>
            <p>{area.summary}</p>
            <ul>
              {area.modules.map(({ id, title, summary }) => (
                <li key={id}>
                  <CircleCheck size={15} aria-hidden />
                  <span>
                    <strong>{title}</strong> · {summary}
                  </span>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </section>
    <section>
      <MethodHeading
        icon={CircleQuestionMark}
        eyebrow="System defense and review"
        title="Agile questions for Nimbra Tavrel"
      />
      <div className="agile-questions">
        {agileQuestions.map(([question, answer]) => (
          <details key={question}>
            <summary>{question}</summary>
            <p>{answer}</p>
          </details>
        ))}
      </div>
    </section>
    <MethodPanel icon={Shield} title="Release gate">
      An increment is not done because it runs on the developer’s machine. It is done when authorized role
      behaviour, forbidden behaviour, data handling, responsive interface, tests, documentation, build,
      deployment and production checks all pass.
    </MethodPanel>
  </div>
);
