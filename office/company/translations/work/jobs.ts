/**
 * Holds the English and German wording for jobs, their addresses, notes and waybills as one
 * string, with one entry per line: English text, a bar, then the German. An entry must stay on its
 * line and contain just one bar, or its two halves can no longer be told apart. The doubled
 * backslash before n puts a backslash and the letter n into the string, so the message about a
 * refused job number remains one entry instead of breaking into several. Last Name, last Name and
 * Last name differ only in case, yet are separate entries with the same German. A backtick inside
 * a text would end the string early.
 */
export default `
Sort|Sortieren
Sort by Number|Nach Nummer
Sort by Name|Nach Name
Sort by Survey Date & Time|Nach Besichtigungstermin
No Records|Keine Einträge
No Jobs match the current search criteria|Zu dieser Suche gibt es keinen Auftrag
Open %1|%1 öffnen
Call %1|%1 anrufen
The jobs could not be refreshed.|Die Aufträge konnten nicht aktualisiert werden.
Job %1 Added.|Auftrag %1 angelegt.
Edit Job|Auftrag bearbeiten
Edit Notes|Notizen bearbeiten
Information|Angaben
Origin|Beladestelle
First Name|Vorname
Last Name|Nachname
last Name|Nachname
Line 1|Zeile 1
Line 2|Zeile 2
Suburb|Ort
Country|Land
Post|PLZ
Access|Zugang
Distance|Entfernung
Branch|Niederlassung
Surveyor|Besichtiger
Survey Date|Besichtigung
Survey Time|Uhrzeit
Move Mgr|Umzugsleitung
Insured By|Versichert durch
Net Weight (lbs)|Nettogewicht (lbs)
Crew|Team
Internal|Intern
Crew Notes|Notizen fürs Team
Internal Notes|Interne Notizen
Crew (Append)|Team (Ergänzung)
Internal (Append)|Intern (Ergänzung)
Show Internal Notes|Interne Notizen anzeigen
Hide Internal Notes|Interne Notizen ausblenden
No notes yet.|Noch keine Notizen.
Address book|Adressbuch
Additional Addresses|Weitere Adressen
This job has no further addresses.|Dieser Auftrag hat keine weiteren Adressen.
Nothing of this kind has been entered for the job.|Dazu ist für den Auftrag nichts eingetragen.
Vehicles|Fahrzeuge
Labour|Personal
Waybills|Frachtbriefe
Waybill Search|Frachtbriefsuche
Waybill Details|Frachtbrief
No Waybills|Keine Frachtbriefe
No Waybills match the current search criteria|Zu dieser Suche gibt es keinen Frachtbrief
Sales Followup|Offene Angebote
Update Status|Status ändern
No job is waiting for a decision.|Kein Auftrag wartet auf eine Entscheidung.
Job|Auftrag
Job Details|Angaben zum Auftrag
Job Number|Auftragsnummer
Special Notes|Besondere Hinweise
From:|Von:
To:|An:
Phone|Telefon
Floor|Stockwerk
Transferee|Umziehende Person
Last Name or Company Name|Nachname oder Firma
Last name|Nachname
Mobile|Handy
Suburb, State|Ort, Bundesland
Sales Rep|Verkauf
Sales Rep Initials|Kürzel des Verkäufers
Referral|Empfehlung
Tel (Work)|Telefon (Arbeit)
Tel (Home)|Telefon (privat)
Tel (Mobile)|Telefon (Handy)
Address Type|Art der Adresse
Address Line 1|Adresse, Zeile 1
Address Line 2|Adresse, Zeile 2
Post Code|PLZ
Access Details|Näheres zum Zugang
Contact Name|Ansprechpartner
Contact Details|Kontaktdaten
Contact (Work)|Kontakt (Arbeit)
Contact (Home)|Kontakt (privat)
Contact (Mobile)|Kontakt (Handy)
Email Address|E-Mail-Adresse
Second Email|Zweite E-Mail-Adresse
Entered By|Erfasst von
Quote To|Angebot an
Quotes To|Angebote an
Conf To|Vertraulich für
Confidential|Vertraulich
Language|Sprache
Insured Amount|Versicherungssumme
Shipping|Versand
Dest Port|Zielhafen
Load Type|Art der Ladung
Pack Type|Verpackung
Dates|Datum
Est Move|Umzug etwa am
Followup|Nachfassen
Competitors|Mitbewerber
Win|Gewonnen
Lose|Verloren
eg. Address Line 1|z. B. Straße und Hausnummer
eg. Companies competing against|z. B. andere Anbieter
eg. Job is Confidential to|z. B. wer vom Auftrag wissen darf
eg. Last Name or Company Name|z. B. Nachname oder Firma
eg. Name at Destination|z. B. Name an der Entladestelle
eg. Referral Comments|z. B. wer uns empfohlen hat
eg. Who the quote is to be sent to|z. B. wer das Angebot erhält
Gender|Geschlecht
Emp No|Personalnummer
Nationality|Staatsangehörigkeit
Other Nat|Weitere Staatsangehörigkeit
Work|Arbeit
Web|Website
Documents|Dokumente
Permit Type|Art der Erlaubnis
Permit Name|Name der Erlaubnis
Permit Start|Erlaubnis gültig ab
Permit Exp|Erlaubnis gültig bis
Pets|Haustiere
Schools|Schulen
Visit|Besuch
Houses|Häuser
Bedrooms|Schlafzimmer
Bathrooms|Badezimmer
Available|Verfügbar
Order No|Bestellnummer
Billing|Rechnung
Freight|Fracht
Unknown|Unbekannt
Please choose one of the job's addresses first.|Bitte wählen Sie zuerst eine Adresse des Auftrags.
Dest Type|Art des Ziels
Number From|Nummer von
Number To|Nummer bis
Action|Tätigkeit
D.O.B|Geburtstag
Is DSP|Betreuung am Ziel
eg. Customer's prefered Language|z. B. Sprache des Kunden
Labour Allow|Personal (Soll)
Labour Act|Personal (Ist)
Consignees|Empfänger
Crates|Kisten
20 Ft|20 Fuß
40 Ft|40 Fuß
Pads|Decken
Hessian|Jute
Ties|Gurte
Net Meters|Netto (m³)
Net Feet|Netto (ft³)
Net Lbs|Netto (lbs)
Net Kgs|Netto (kg)
Freight Contact|Kontakt
Freight Email|E-Mail
Truck|Lkw
Driver|Fahrer
Container(s)|Container
Seal(s)|Siegel
Depart|Abfahrt
Arrival|Ankunft
Slot Date|Zeitfenster am
Slot Time|Zeitfenster um
Slot Ref|Referenz
Ex|Extra
Job Not Sent|Auftrag nicht gesendet
The office did not take the new job %1.\\n\\n%2\\n\\nDo you want to give it another number?|Das Büro hat den neuen Auftrag %1 nicht angenommen.\\n\\n%2\\n\\nMöchten Sie ihm eine andere Nummer geben?
Another Number|Andere Nummer
Later|Später
`;
