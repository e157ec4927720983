/**
 * Holds the English and German wording for working through lists of questions, from stepping
 * between them to finishing, signing and the messages when questions cannot be used. Each entry is
 * one line, split at its bar. The numbered marks stand for values and must survive in the German:
 * with 3 and 12, "Question %1 of %2" reads "Frage 3 von 12". The English says Item for a step
 * where the German says Frage, so those pairs suit questions but not goods. Some messages quote
 * the name of a button, which has to match the German wording on that button, or the reader will
 * look for one that isn't there.
 */
export default `
Task Lists|Aufgabenlisten
Show All Questions|Alle Fragen anzeigen
Show Unanswered Questions Only|Nur offene Fragen zeigen
Show One by One|Einzeln anzeigen
Next|Weiter
Question %1 of %2|Frage %1 von %2
First Item|Erste Frage
Last Item|Letzte Frage
You are on the First Item|Sie sind bei der ersten Frage
You are on the Last Item|Sie sind bei der letzten Frage
Please Select|Bitte wählen
No Answer|Keine Antwort
Answered|Beantwortet
Confirm|Bestätigen
Please add a comment|Bitte eine Bemerkung eintragen
Signature on file|Unterschrift liegt vor
Please select vehicle first|Bitte wählen Sie zuerst das Fahrzeug
Please answer all questions before proceeding|Bitte beantworten Sie zuerst alle Fragen
Would you like to go to the Sync Screen?|Möchten Sie jetzt zum Abgleich?
Finish Review|Prüfliste abschließen
Finish|Ende
Review Complete|Prüfliste vollständig
All questions have been answered|Alle Fragen sind beantwortet
Preview|Vorschau
Incomplete|Unvollständig
No Questions|Keine Fragen
These questions have not arrived yet. Please choose Refresh Codes.|Diese Fragen sind noch nicht angekommen. Bitte wählen Sie „Listen erneuern“.
These questions are not among your tasks of today. Please tell the office.|Diese Fragen gehören nicht zu Ihren heutigen Aufgaben. Bitte sagen Sie es dem Büro.
This job has no reviews yet. Tap "Add" to start one.|Dieser Auftrag hat noch keine Prüflisten. Tippen Sie auf „Hinzufügen“.
No review has been started today.|Heute wurde noch keine Prüfliste begonnen.
Reference:|Referenz:
Created By:|Erstellt von:
Date and Time:|Datum und Uhrzeit:
Vehicle|Fahrzeug
Comments:|Bemerkungen:
Sync?|Abgleichen?
Would you like to Submit the Feedback? (This would clear the submissions)|Möchten Sie die Rückmeldung senden? (Die Antworten werden danach geleert.)
Proceed?|Fortfahren?
Signed|Unterschrieben
User|Benutzer
The office has not entered you as crew. Please tell the office.|Das Büro hat Sie nicht als Mitarbeiter eingetragen. Bitte sagen Sie dort Bescheid.
The office has not said which questions belong here. Please tell the office.|Das Büro hat nicht festgelegt, welche Fragen hierher gehören. Bitte sagen Sie dort Bescheid.
Which visit is it about?|Um welchen Termin geht es?
These questions belong to a diary entry. Please choose the entry first.|Diese Fragen gehören zu einem Termin. Bitte wählen Sie ihn zuerst.
None of its questions is meant for this job.|Keine der Fragen gilt für diesen Auftrag.
The PDF of these answers could not be made. The answers are stored.|Das PDF dieser Antworten ließ sich nicht erstellen. Die Antworten sind gespeichert.
No PDF|Kein PDF
`;
